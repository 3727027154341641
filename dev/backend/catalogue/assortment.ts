import type { AttributeType } from '../../../renderer/api/catalogue'
import type { PictureKind } from '../photos/garmentPictures'

// The services of a good laundry, with their usual price in yuan. "58/68" means reduced from 68 to 58.

/** Wash plans: method, level, and a factor for the service's usual price. The first is the default. */
type Plans = [method: string, level: string, factor: number][]

export const plans = {
  washed: [
    ['水洗', '标准洗护', 1],
    ['水洗', '精致洗护', 1.5],
    ['干洗', '标准洗护', 1.3],
    ['单熨', '标准洗护', 0.6],
  ],
  cleaned: [
    ['干洗', '标准洗护', 1],
    ['干洗', '精致洗护', 1.4],
    ['手洗', '奢品养护', 2.2],
    ['单熨', '标准洗护', 0.5],
  ],
  fine: [
    ['手洗', '精致洗护', 1],
    ['手洗', '奢品养护', 1.8],
    ['单熨', '标准洗护', 0.4],
  ],
  home: [
    ['水洗', '标准洗护', 1],
    ['水洗', '精致洗护', 1.4],
  ],
  shoes: [
    ['鞋靴清洗', '标准洗护', 1],
    ['鞋靴清洗', '精致洗护', 1.6],
  ],
  leather: [
    ['皮革养护', '标准洗护', 1],
    ['皮革养护', '精致洗护', 1.5],
    ['皮革养护', '奢品养护', 2.4],
  ],
} satisfies Record<string, Plans>

/** Variants, each with a factor for the price of the first one. */
export const sizes = {
  one: { 普通: 1 },
  length: { 短款: 1, 长款: 1.25 },
  bed: { '1.2 米': 1, '1.5 米': 1.15, '1.8 米': 1.3 },
  sole: { 低帮: 1, 高帮: 1.2 },
  bag: { 小号: 1, 中号: 1.2, 大号: 1.5 },
  window: { 单片: 1, 双片: 1.8 },
}

export interface Section {
  name: string
  picture: PictureKind
  plans: keyof typeof plans
  sizes?: keyof typeof sizes
  /** LOCAL by default. */
  mode?: 'FACTORY' | 'OPTIONAL'
  /** How long washing takes, in days, unless `hours` is given; 0: the store decides. */
  days?: number
  hours?: number
  services: string
}

export const assortment: Record<string, Section[]> = {
  上衣: [
    {
      name: '衬衫',
      picture: 'shirt',
      plans: 'washed',
      hours: 24,
      services:
        '长袖衬衫 15/18, 短袖衬衫 13, 礼服衬衫 28, 制服衬衫 14, 法兰绒衬衫 18, 牛仔衬衫 18, 亚麻衬衫 22, 雪纺衬衫 22, 真丝衬衫 38, 蕾丝衬衫 30, 印花衬衫 20',
    },
    {
      name: 'T 恤卫衣',
      picture: 'tee',
      plans: 'washed',
      hours: 48,
      services:
        '短袖 T 恤 12, 长袖 T 恤 14, Polo 衫 14, 圆领卫衣 20, 连帽卫衣 22, 速干衣 15, 运动背心 10, 吊带衫 12, 打底衫 12, 保暖内衣 14, 家居服 22, 棉睡衣 18',
    },
    {
      name: '针织毛衫',
      picture: 'sweater',
      plans: 'cleaned',
      days: 3,
      services:
        '羊毛衫 25/28, 羊绒衫 45, 开衫毛衣 28, 高领毛衣 28, 粗线毛衣 30, 棉线衫 18, 马海毛毛衣 45, 兔毛衫 42, 貂绒衫 58, 亮片针织衫 38, 针织背心 20',
    },
    {
      name: '马甲',
      picture: 'vest',
      plans: 'cleaned',
      days: 3,
      services:
        '西装马甲 18, 羊毛马甲 25, 羽绒马甲 32, 绗缝马甲 25, 摄影马甲 20, 牛仔马甲 18, 抓绒马甲 20, 皮毛一体马甲 98',
    },
  ],
  外套: [
    {
      name: '西装制服',
      picture: 'suit',
      plans: 'cleaned',
      days: 3,
      services:
        '西装上衣 35, 西装两件套 58/68, 西装三件套 72, 休闲西装 35, 女士西装 35, 羊绒西装 68, 亚麻西装 42, 中山装 45, 职业套裙 55, 空乘制服 48, 酒店制服 30, 安保制服 28, 厨师服 25, 学位服 40',
    },
    {
      name: '夹克风衣',
      picture: 'jacket',
      plans: 'cleaned',
      sizes: 'length',
      days: 3,
      services:
        '夹克 32, 风衣 48, 棒球服 35, 飞行员夹克 42, 牛仔外套 30, 工装外套 35, 灯芯绒外套 35, 麂皮绒外套 65, 冲锋衣 48, 软壳衣 40, 防晒外套 22, 雨衣 20',
    },
    {
      name: '大衣',
      picture: 'coat',
      plans: 'cleaned',
      sizes: 'length',
      mode: 'OPTIONAL',
      days: 4,
      services:
        '羊毛大衣 58/68, 羊绒大衣 98, 双面呢大衣 88, 毛呢外套 52, 牛角扣大衣 58, 斗篷大衣 68, 驼绒大衣 98, 貂绒大衣 128, 羊羔毛外套 62, 泰迪绒外套 55, 人造毛外套 68',
    },
    {
      name: '羽绒棉服',
      picture: 'puffer',
      plans: 'washed',
      sizes: 'length',
      mode: 'OPTIONAL',
      days: 4,
      services:
        '羽绒服 58/68, 轻薄羽绒服 45, 高端羽绒服 98, 极寒羽绒服 128, 面包服 62, 派克服 65, 棉服 42, 绗缝棉服 38, 军大衣 48, 滑雪服 78',
    },
  ],
  下装: [
    {
      name: '长裤',
      picture: 'trousers',
      plans: 'washed',
      days: 2,
      services:
        '西裤 20, 羊毛西裤 28, 休闲裤 18, 卡其裤 18, 运动裤 15, 灯芯绒裤 20, 阔腿裤 20, 棉麻长裤 20, 工装裤 20, 瑜伽裤 15, 真丝长裤 38, 背带裤 25, 羽绒裤 42, 滑雪裤 58',
    },
    {
      name: '牛仔短裤',
      picture: 'shorts',
      plans: 'washed',
      days: 2,
      services: '牛仔裤 18, 破洞牛仔裤 22, 牛仔短裤 14, 休闲短裤 12, 运动短裤 12, 西装短裤 16, 沙滩裤 12, 皮短裤 48',
    },
    {
      name: '半身裙',
      picture: 'skirt',
      plans: 'cleaned',
      days: 3,
      services:
        '西装裙 20, A 字裙 20, 百褶裙 35, 牛仔半身裙 20, 格纹短裙 20, 鱼尾裙 30, 羊毛半身裙 32, 真丝半身裙 42, 纱裙 38, 亮片半身裙 48',
    },
  ],
  裙装礼服: [
    {
      name: '连衣裙',
      picture: 'dress',
      plans: 'cleaned',
      days: 3,
      services:
        '棉质连衣裙 28, 真丝连衣裙 68/78, 雪纺连衣裙 38, 蕾丝连衣裙 48, 羊毛连衣裙 48, 针织连衣裙 38, 衬衫裙 30, 背心裙 26, 吊带长裙 32, 牛仔连衣裙 30, 丝绒连衣裙 58',
    },
    {
      name: '礼服婚纱',
      picture: 'gown',
      plans: 'fine',
      mode: 'FACTORY',
      days: 0,
      services:
        '晚礼服 168, 小礼服 98, 燕尾服 128, 主婚纱 398, 轻婚纱 268, 敬酒服 128, 伴娘服 88, 秀禾服 198, 拉丁舞裙 68, 演出服 78, 头纱 68',
    },
    {
      name: '中式服装',
      picture: 'qipao',
      plans: 'fine',
      mode: 'OPTIONAL',
      days: 5,
      services:
        '短旗袍 58, 长旗袍 78, 真丝旗袍 128, 汉服上襦 48, 汉服套装 108, 马面裙 58, 唐装上衣 45, 香云纱上衣 128, 盘扣外套 58',
    },
  ],
  家纺: [
    {
      name: '床品',
      picture: 'bedding',
      plans: 'home',
      sizes: 'bed',
      days: 3,
      services:
        '床单 15, 被套 20, 床笠 18, 四件套 48/58, 真丝四件套 128, 天丝四件套 78, 床盖 45, 床裙 25, 床垫保护罩 30, 毛巾被 22, 蚊帐 38',
    },
    {
      name: '被子毛毯',
      picture: 'duvet',
      plans: 'home',
      sizes: 'bed',
      mode: 'OPTIONAL',
      days: 4,
      services:
        '棉被 45, 羽绒被 78, 蚕丝被 88, 羊毛被 68, 夏凉被 35, 化纤被 38, 珊瑚绒毯 30, 羊毛毯 58, 羊绒毯 88, 空调毯 25, 睡袋 45',
    },
    {
      name: '枕头靠垫',
      picture: 'pillow',
      plans: 'home',
      days: 3,
      services: '羽绒枕 30, 枕套 6, 抱枕 18, 靠垫套 12, 坐垫 18, 颈枕 15, 孕妇枕 38, 榻榻米垫 68, 懒人沙发套 58',
    },
    {
      name: '窗帘',
      picture: 'curtain',
      plans: 'home',
      sizes: 'window',
      mode: 'FACTORY',
      days: 5,
      services: '布艺窗帘 25, 遮光窗帘 30, 纱帘 18, 绒面窗帘 38, 罗马帘 42, 窗幔 35, 门帘 18, 浴帘 15',
    },
    {
      name: '地毯布艺',
      picture: 'rug',
      plans: 'home',
      mode: 'FACTORY',
      days: 7,
      services:
        '短绒地毯 58, 长绒地毯 78, 羊毛地毯 128, 真丝地毯 398, 门垫 15, 浴室地垫 12, 爬行垫 35, 汽车脚垫 38, 沙发套 98, 餐椅套 12, 桌布 18, 汽车座椅套 128',
    },
  ],
  鞋靴: [
    {
      name: '运动鞋',
      picture: 'sneaker',
      plans: 'shoes',
      sizes: 'sole',
      days: 3,
      services:
        '跑步鞋 29, 篮球鞋 35, 帆布鞋 25, 小白鞋 29/35, 老爹鞋 35, 网面运动鞋 29, 板鞋 29, 足球鞋 35, 登山鞋 45, 高尔夫球鞋 45',
    },
    {
      name: '皮鞋',
      picture: 'shoe',
      plans: 'shoes',
      days: 4,
      services:
        '商务皮鞋 45, 牛津鞋 45, 乐福鞋 42, 豆豆鞋 42, 麂皮鞋 58, 漆皮鞋 48, 高跟鞋 45, 玛丽珍鞋 42, 皮凉鞋 35, 羊皮底鞋 68',
    },
    {
      name: '靴子',
      picture: 'boot',
      plans: 'shoes',
      days: 5,
      services: '短靴 48, 马丁靴 58, 切尔西靴 55, 雪地靴 58, 过膝长靴 88, 骑士靴 78, 麂皮短靴 65, 西部靴 68, 雨靴 25',
    },
  ],
  皮具箱包: [
    {
      name: '皮包',
      picture: 'bag',
      plans: 'leather',
      sizes: 'bag',
      mode: 'FACTORY',
      days: 12,
      services:
        '手提包 158, 单肩包 138, 斜挎包 128, 托特包 158, 链条包 168, 水桶包 148, 晚宴包 128, 公文包 138, 腰包 68, 钱包 58',
    },
    {
      name: '皮衣皮草',
      picture: 'leather',
      plans: 'leather',
      sizes: 'length',
      mode: 'FACTORY',
      days: 15,
      services:
        '皮夹克 168, 机车皮衣 188, 皮风衣 228, 麂皮外套 198, 皮裙 98, 皮裤 138, PU 皮衣 78, 獭兔毛外套 268, 狐狸毛外套 328, 貂皮大衣 468, 羊剪绒大衣 298, 毛领 58',
    },
    {
      name: '布包箱包',
      picture: 'backpack',
      plans: 'home',
      days: 4,
      services: '双肩包 38, 书包 30, 电脑包 38, 妈咪包 42, 帆布包 22, 旅行袋 45, 登山包 58, 拉杆箱 68',
    },
  ],
  童装母婴: [
    {
      name: '童装',
      picture: 'romper',
      plans: 'washed',
      days: 2,
      services:
        '儿童衬衫 12, 儿童外套 22, 儿童羽绒服 38, 儿童毛衣 18, 儿童裤子 12, 儿童连衣裙 22, 儿童礼服 48, 校服套装 30, 儿童滑雪服 48, 婴儿连体衣 15',
    },
    {
      name: '玩具母婴',
      picture: 'teddy',
      plans: 'home',
      sizes: 'bag',
      days: 4,
      services: '毛绒玩具 25, 婴儿推车 98, 安全座椅 98, 婴儿背带 30, 婴儿睡袋 25, 婴儿床围 35, 餐椅坐垫 18',
    },
  ],
  配饰: [
    {
      name: '帽子',
      picture: 'hat',
      plans: 'fine',
      days: 3,
      services: '棒球帽 15, 毛线帽 12, 渔夫帽 15, 贝雷帽 18, 礼帽 30, 草帽 18, 皮帽 58',
    },
    {
      name: '围巾丝巾',
      picture: 'scarf',
      plans: 'fine',
      days: 2,
      services:
        '羊毛围巾 25, 羊绒围巾 35, 羊绒披肩 58, 真丝方巾 35, 真丝长巾 38, 棉麻围巾 18, 针织围脖 15, 皮草围脖 68',
    },
    {
      name: '领带手套',
      picture: 'tie',
      plans: 'fine',
      days: 2,
      services: '真丝领带 20, 针织领带 18, 领结 15, 口袋巾 12, 皮手套 38, 毛线手套 12, 滑雪手套 28, 腰带 25',
    },
  ],
}

/** Extras; without categories they are for all garments. */
export const extras: {
  extra_name: string
  price_type: 'percent' | 'fixed'
  price_value: string
  categories: string[]
}[] = [
  { extra_name: '当日加急', price_type: 'percent', price_value: '50.00', categories: [] },
  { extra_name: '重污去渍', price_type: 'fixed', price_value: '10.00', categories: [] },
  { extra_name: '留香柔顺', price_type: 'percent', price_value: '12.50', categories: ['上衣', '下装', '床品', '童装'] },
  { extra_name: '杀菌除螨', price_type: 'fixed', price_value: '8.00', categories: ['家纺', '童装母婴'] },
  { extra_name: '防水防油', price_type: 'fixed', price_value: '20.00', categories: ['外套', '鞋靴'] },
  {
    extra_name: '更换纽扣',
    price_type: 'fixed',
    price_value: '5.00',
    categories: ['上衣', '外套', '下装', '裙装礼服'],
  },
  { extra_name: '更换拉链', price_type: 'fixed', price_value: '30.00', categories: ['外套', '下装', '裙装礼服'] },
  {
    extra_name: '开线缝补',
    price_type: 'fixed',
    price_value: '15.00',
    categories: ['上衣', '外套', '下装', '裙装礼服'],
  },
  {
    extra_name: '补色修复',
    price_type: 'percent',
    price_value: '40.00',
    categories: ['皮鞋', '靴子', '皮包', '皮衣皮草'],
  },
  { extra_name: '真空收纳', price_type: 'fixed', price_value: '12.00', categories: ['羽绒棉服', '被子毛毯'] },
]

const colourValues = {
  黑色: '#1F2329',
  白色: '#FFFFFF',
  浅灰: '#C9CDD4',
  深灰: '#5F6672',
  藏青: '#1D2F5E',
  蓝色: '#2F6FDE',
  浅蓝: '#A9CFF5',
  红色: '#D93A3A',
  酒红: '#7B1E34',
  粉色: '#F6B7C6',
  橙色: '#F28C3A',
  黄色: '#F7D34E',
  米色: '#EFE3CC',
  卡其: '#BFA677',
  驼色: '#B98A5A',
  棕色: '#6E4630',
  绿色: '#3C9A62',
  军绿: '#5D6643',
  紫色: '#7A4FB5',
}

export const colours = [
  ...Object.entries(colourValues).map(
    ([attr_name, color_value]) => ({ attr_type: 'color', attr_name, color_value }) as const,
  ),
  { attr_type: 'color', attr_name: '多色', color_value: null } as const,
]

export const otherAttributes: [AttributeType, string][] = [
  ['material', '棉 麻 羊毛 羊绒 真丝 涤纶 锦纶 粘胶 羽绒 牛仔布 皮革 麂皮 混纺'],
  ['defect', '破洞 勾丝 起球 褪色 掉扣 开线 磨损 变形 拉链损坏 配饰脱落'],
  ['stain', '油渍 汗渍 血渍 酒渍 茶渍 咖啡渍 墨渍 霉斑 化妆品 不明污渍'],
  ['care', '单独洗涤 低温熨烫 不可烘干 领袖重点处理 保留裤线 不上浆 轻柔手洗 折叠包装'],
  ['annex', '腰带 帽子 毛领 内胆 肩带 备用扣 衣架 防尘袋'],
]
