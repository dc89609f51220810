import type { CommissionEntry } from '@/api/promotion'
import type { ExtractRecord } from '@/api/wallet'
import { signed } from '../signed'

const ways = ['银行卡提现', '微信提现', '支付宝提现', '提现到零钱']

/** A withdrawal in a list. A failed one shows as a gain, because the money came back. */
export function readWithdrawal({ status, extract_type, extract_price, fail_msg }: ExtractRecord) {
  return status < 0 ? { text: fail_msg ? `提现失败(${fail_msg})` : '提现失败', amount: signed(true, extract_price) } : { text: ways[extract_type] ?? '', amount: signed(false, extract_price) }
}

/** A gain or an expense of commission. */
export const readCommission = ({ title, pm, number, status }: CommissionEntry) =>
  ({ text: title, amount: signed(pm !== 0, number), tag: pm !== 0 && status === 0 ? '冻结中' : undefined })
