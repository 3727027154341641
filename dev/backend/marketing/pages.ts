import { garmentPicture } from '../photos/garmentPictures'

/** What the platform's page editor makes. This one has every kind of block. */
export const cardPage = {
  schema_version: 1,
  global: { page_title: '次卡活动', text_color: '#1f2937', background_color: '#fff7ed' },
  blocks: [
    {
      id: 'poster',
      type: 'editable_poster',
      props: {
        design: {
          width: 750,
          height: 420,
          background_color: '#c2410c',
          layers: [
            {
              id: 'name',
              text: '衬衫十次卡',
              left: 60,
              top: 90,
              width: 630,
              font_code: 'NOTO_SERIF',
              font_size: 96,
              fill: '#fff7ed',
              text_align: 'center',
              text_effect: {
                char_spacing: 60,
                outer_stroke: { enabled: true, width: 12, color: '#7c2d12' },
                shadow: { enabled: true, offset_x: 0, offset_y: 8, blur: 12, color: 'rgb(0 0 0 / 40%)' },
              },
            },
            {
              id: 'price',
              text: '¥{{purchase_price}} / {{benefit_quantity}} 次',
              left: 200,
              top: 260,
              width: 350,
              font_size: 44,
              fill: '#fed7aa',
              text_align: 'center',
              angle: -4,
            },
          ],
        },
      },
    },
    {
      id: 'hero',
      type: 'marketing_hero',
      props: {
        eyebrow: '限时开售',
        title: '一周五天，天天有干净衬衫',
        subtitle: '洗净、熨平、挂好，到店即取。',
        badge: '每人限购 {{per_member_limit}} 张',
        image_url: garmentPicture('shirt', 3),
      },
      style: {
        background_color: '#9a3412',
        text_color: '#fff7ed',
        padding_top: 20,
        padding_bottom: 20,
        border_radius: 16,
      },
    },
    { id: 'title', type: 'title', props: { text: '为什么选次卡' }, style: { text_align: 'center' } },
    {
      id: 'text',
      type: 'text',
      props: { text: '单件 ¥15，十件只要 ¥{{purchase_price}}。\n不用算，也不用带现金。' },
      style: { text_align: 'center', font_size: 14 },
    },
    {
      id: 'price-card',
      type: 'price_card',
      props: {
        label: '活动价',
        price_text: '¥{{purchase_price}}',
        original_price_text: '¥{{market_price}}',
        benefit_text: '含 {{benefit_quantity}} 次标准洗护',
      },
      style: { background_color: '#ffffff', padding_top: 16, padding_bottom: 16, border_radius: 12 },
    },
    { id: 'divider', type: 'divider', props: {}, style: { divider_color: '#fdba74' } },
    {
      id: 'benefits',
      type: 'benefit_list',
      props: { title: '次卡权益', items: ['全部门店通用', '当日洗次日取', '免费更换纽扣', '不含皮毛衬衫'] },
    },
    {
      id: 'time',
      type: 'activity_time',
      props: { title: '活动时间', description: '{{start_time}} 至 {{end_time}}' },
    },
    { id: 'scope', type: 'activity_scope', props: { title: '适用门店', description: '以下单门店公示为准' } },
    { id: 'image', type: 'image', props: { image_url: garmentPicture('shirt', 1), alt: '白衬衫' } },
    {
      id: 'rich',
      type: 'rich_text',
      props: {
        content:
          '<p><strong>温馨提示：</strong>真丝衬衫请到店咨询，<a href="https://www.example.com/">了解更多</a>。</p>',
      },
    },
    { id: 'space', type: 'spacer', props: { height: 8 } },
    {
      id: 'rules',
      type: 'usage_rules',
      props: { title: '使用规则', items: ['每件衬衫扣减一次', '购买后一年内有效', '不与其他优惠同享'] },
    },
    {
      id: 'buy',
      type: 'cta_button',
      props: { button_text: '¥{{purchase_price}} 立即购买', sticky_bottom: true },
      style: { accent_color: '#c2410c' },
    },
  ],
}

export const plainPage = {
  schema_version: 1,
  global: { page_title: '充值有礼' },
  blocks: [
    { id: 'title', type: 'title', props: { text: '多充多送' } },
    { id: 'text', type: 'text', props: { text: '活动截止 {{end_time}}，赠送余额实时到账。' } },
    { id: 'go', type: 'cta_button', props: { button_text: '去充值' } },
  ],
}
