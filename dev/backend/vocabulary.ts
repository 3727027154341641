const read = (words: string) => new Map(words.split(/,\s+/).map(pair => pair.split(' ') as [string, string]))

const things = read(
  `access 可用, account 账户, activity 活动, auth 账号, balance 余额, candidates 候选衣物, card 卡项, catalog 目录,
  category 分类, conveyor 输送线, coupon 优惠券, current 当前, data 数据, document 单据, extra 附加服务, factory 工厂,
  garment 衣物, handover 交接, hold 挂单, image 照片, income 收入, info 详情, item 项目, knowledge 资料, level 等级,
  list 列表, log 记录, logs 记录, mapping 服务对应, marketing 营销, member 会员, members 会员, message 消息, mobile 手机号,
  notifications 通知, options 选项, order 订单, orders 订单, outbound 出厂, overview 概览, partner 合作, payment 收款,
  plan 方案, price 价格, production 加工, promoter 推广, qr 二维码, relation 适用范围, remark 备注, report 报表, role 角色,
  service 服务, settings 设置, shift 班次, site 资料, slot 挂位, sms 短信, status 状态, stock 库存, store 门店, transfer 调拨,
  ueditor 图文附件, user 员工, wait 待, warning 预警`,
)
const deeds = read(
  `activate 开卡, add 新增, adjust 调整, adjustment 调整, authorize 授权, batch 批量, cancel 取消, close 关闭, complete 完成,
  confirm 确认, convert 转订单, copy 复制, create 新建, delete 删除, edit 编辑, end 结束, export 导出, inventory 盘点,
  issue 发放, locate 定位, logout 退出登录, manual 人工, move 移位, open 开启, out 出厂, pause 暂停, pay 支付, preview 预览,
  print 打印, publish 发布, rack 上挂, read 已读, ready 就绪, receive 收货, recharge 充值, record 登记, refund 退款,
  release 取下, resolve 识别, resume 恢复, scan 扫码, search 搜索, send 发出, start 开始, sync 更新, withdraw 提现`,
)

/** The Chinese name for a word of a permission's key or a request's address; empty for words that have none. */
export const inChinese = (word: string) => things.get(word) ?? deeds.get(word) ?? ''

export const isDeed = (word: string) => deeds.has(word)
