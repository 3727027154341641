import type { SiteKind } from '../../../renderer/api/stores'

export interface Article {
  category_id: number
  title: string
  summary: string
  editions: SiteKind[]
  content: string
}

/** Categories of the manual. */
const [counter, membersAndPrices, factoryWork] = [2, 3, 4]

const stores: SiteKind[] = ['SINGLE', 'CHAIN']
const factory: SiteKind[] = ['FACTORY']

const steps = (...texts: string[]) => `<ol>${texts.map(text => `<li>${text}</li>`).join('')}</ol>`
const note = (text: string) => `<p><strong>提示：</strong>${text}</p>`

/** The platform's operation manual. The program's help finds its topics by these titles. */
export const manual: Article[] = [
  {
    category_id: counter,
    title: '收衣开单与收款',
    editions: stores,
    summary: '从选择顾客到打印小票，完成一笔收衣订单。',
    content: `<h3>操作步骤</h3>${steps(
      '在左侧导航点击<b>收衣</b>，用手机号查找会员；散客直接选择“散客”。',
      '选择衣物与洗护方式，记录颜色、瑕疵和附件。',
      '核对应付金额，选择收款方式并确认。',
      '取走自动打印的小票与水洗唛，将水洗唛钉在衣物内侧。',
    )}${note('收款登记后网络中断，请先查看订单的付款状态，不要重复收款。')}
    <h3>收款方式</h3><table><thead><tr><th>方式</th><th>适用</th></tr></thead><tbody>
    <tr><td>现金、微信、支付宝</td><td>所有顾客</td></tr><tr><td>余额</td><td>已储值会员</td></tr></tbody></table>`,
  },
  {
    category_id: counter,
    title: '订单上挂与取衣',
    editions: stores,
    summary: '衣物洗好后扫码上挂，顾客取衣时快速定位。',
    content: `<h3>上挂</h3>${steps('打开<b>订单</b>，扫描水洗唛二维码。', '选择空挂位，点击确认。')}
    <h3>取衣</h3>${steps(
      '扫描顾客小票，或输入手机号后四位。',
      '核对件数与衣物照片，有未付金额先补收。',
      '点击<b>完成取衣</b>，挂位自动释放。',
    )}`,
  },
  {
    category_id: membersAndPrices,
    title: '服务价格配置',
    editions: stores,
    summary: '维护服务项目、洗护方式与各门店价格。',
    content: `${steps('进入<b>设置 › 洗护设置</b>。', '选择服务项目，填写原价与会员价。', '保存后收衣页面立即使用新价格。')}
    ${note('已开出的订单不受价格调整影响。')}`,
  },
  {
    category_id: membersAndPrices,
    title: '会员添加',
    editions: stores,
    summary: '在收衣页面或会员页面添加会员。',
    content: steps(
      '点击<b>新增会员</b>，输入手机号与称呼。',
      '选择会员等级；不确定时使用默认等级。',
      '保存后即可储值或开卡。',
    ),
  },
  {
    category_id: membersAndPrices,
    title: '常见污渍处理速查',
    editions: [...stores, ...factory],
    summary: '油渍、墨渍、酒渍的预处理方法。',
    content: `<p>先用干布吸去多余的污渍，<span style="color: #c34857">切勿热水浸泡</span>。拿不准时先在内缝处试洗。</p>
    <table><thead><tr><th>污渍</th><th>预处理</th></tr></thead><tbody>
    <tr><td>油渍</td><td>中性洗涤剂轻拍，静置五分钟</td></tr><tr><td>墨渍</td><td>酒精由外向内点擦</td></tr>
    <tr><td>酒渍</td><td>清水浸湿后用白醋轻拍</td></tr></tbody></table>
    <p>更多面料见<a href="https://example.com/stains">完整对照表</a>。</p>`,
  },
  {
    category_id: factoryWork,
    title: '工厂签收与交接',
    editions: factory,
    summary: '门店送来的衣物逐件扫码入厂。',
    content: `${steps(
      '打开<b>入厂</b>，选择待签收的交接单。',
      '逐件扫描水洗唛，系统核对件数。',
      '缺件、多件会标为差异，请在备注中说明后完成交接。',
    )}${note('发现破损或严重污渍，先拍照留证再入厂。')}`,
  },
  {
    category_id: factoryWork,
    title: '批量开始加工',
    editions: factory,
    summary: '按洗护方式合并衣物，一次开始加工。',
    content: steps(
      '打开<b>加工</b>，按洗护方式筛选。',
      '勾选同批衣物，点击<b>开始加工</b>。',
      '打印批次单，随衣物流转。',
    ),
  },
  {
    category_id: factoryWork,
    title: '加工完成与出厂',
    editions: factory,
    summary: '质检合格的衣物打包出厂，送回门店。',
    content: steps(
      '在<b>加工</b>中将批次标为完成。',
      '打开<b>出厂</b>，按门店核对件数。',
      '确认出厂，交接单随车送回门店。',
    ),
  },
  {
    category_id: factoryWork,
    title: '结算与预付账户',
    editions: factory,
    summary: '查看各门店的加工费与预付余额。',
    content: steps('打开<b>结算</b>，选择合作门店。', '核对本期加工明细。', '收到门店付款后登记充值。'),
  },
]
