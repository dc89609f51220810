import type { CommissionEntry } from '@/api/promotion'
import type { ExtractRecord } from '@/api/wallet'
import { formatSignedAmount } from '../formatSignedAmount'

/** Titles by `extract_type`. */
const withdrawalTitles = ['银行卡提现', '微信提现', '支付宝提现', '提现到零钱']

/**
 * A withdrawal in a list. Only a negative `status` means that it has failed; the server may leave `status` out. A
 * failed one shows as a gain, because the money came back.
 */
export function readWithdrawal({ status, extract_type, extract_price, fail_msg }: ExtractRecord) {
  if (status < 0)
    return {
      text: fail_msg ? `提现失败(${fail_msg})` : '提现失败',
      amount: formatSignedAmount(true /* gain */, extract_price),
    }
  return { text: withdrawalTitles[extract_type] ?? '', amount: formatSignedAmount(false /* expense */, extract_price) }
}

/** A gain or an expense of commission. */
export function readCommission({ title, pm, number, status }: CommissionEntry) {
  const isGain = pm !== 0
  return { text: title, amount: formatSignedAmount(isGain, number), tag: isGain && status === 0 ? '冻结中' : undefined }
}
