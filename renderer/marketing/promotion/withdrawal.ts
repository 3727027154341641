import { ElMessage, ElMessageBox } from 'element-plus'
import { ref } from 'vue'
import { applyPromoterWithdraw, type PromoterWithdrawRequest } from '../../api/marketing'
import { carryOut } from '../../common/deeds/carryOut'
import { answerOf, confirmed } from '../../common/deeds/confirmThen'
import { noPromoter, type Promotion } from './usePromotion'

type SettlementAction = '申请提现' | '转入服务账户'

const ask = async (title: string, text: string, isGood: (entry: string) => boolean, complaint: string) =>
  (
    await answerOf(
      ElMessageBox.prompt(text, title, {
        closeOnClickModal: false,
        inputValidator: entry => isGood(entry ?? '') || complaint,
      }),
    )
  )?.value

const isAmount = (entry: string) => /^(?:0|[1-9]\d{0,7})(?:\.\d{1,2})?$/.test(entry)
const isFilled = (entry: string) => entry.trim() !== ''

/** Asks for everything that a withdrawal needs; undefined if the user cancels. */
async function askRequest(action: SettlementAction, available: string): Promise<PromoterWithdrawRequest | undefined> {
  const question = `当前可提现 ¥${available}，请输入金额`
  const amount = await ask(action, question, isAmount, '请输入有效金额')
  if (amount === undefined) return undefined
  if (action === '转入服务账户') {
    const text = '确认后将提交平台审核；审核打款时原子写入 SaaS 服务账户及资金流水。'
    // `danger` keeps Enter from confirming: the one that ends the amount may come twice.
    const isSure = await confirmed({ title: '确认转入', text, yes: '确认转入', danger: true })
    return isSure ? { amount, withdraw_type: 'SERVICE_ACCOUNT' } : undefined
  }
  const account_no = await ask('提现账号', '请输入微信收款账号', isFilled, '请输入收款账号')
  if (account_no === undefined) return undefined
  const account_name = await ask('收款人', '请输入收款人姓名', isFilled, '请输入收款人姓名')
  return account_name === undefined ? undefined : { amount, withdraw_type: 'WECHAT', account_no, account_name }
}

export function useWithdrawal(promotion: Promotion) {
  const busy = ref(false)

  async function showSettlementAction(action: SettlementAction): Promise<void> {
    if (!promotion.promoter) return void ElMessage.warning({ message: noPromoter, grouping: true })
    const request = await askRequest(action, promotion.promoter.available_amount)
    if (!request) return
    const reload = () => void promotion.load('收益未能更新，显示的可提现金额可能已经申请，请勿重复申请')
    await carryOut({
      busy,
      // A refusal, too, may mean that less can be withdrawn than is shown.
      act: () => applyPromoterWithdraw(request).finally(reload),
      done: '提现申请已提交',
      failure: '提现申请失败',
      name: '提现申请',
      advice: '。提现申请可能已提交，请核对待结算金额，不要重复申请',
    })
  }
  return { busy, showSettlementAction }
}
