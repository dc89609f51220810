import { parseTypedNumber } from '@/platform/typedNumber'

/** Stakes are whole beans, up to the balance. */
const getMaxStake = (balance: number) => Math.max(0, Math.floor(balance))

/** Limits the typed amount to the balance. Half-typed ones such as 1万 stay, because the user may go on to 1万6. */
export function limitStake(typed: string, balance: number) {
  const stake = typed.replace(/^0+(?=\d)/, '')
  const exceedsBalance = (parseTypedNumber(stake) ?? 0) > getMaxStake(balance)
  return { stake: exceedsBalance ? String(getMaxStake(balance)) : stake, exceedsBalance }
}

export const formatMaxStake = (balance: number) => String(getMaxStake(balance))

/** Error message for a stake. Empty if it is valid. */
export function getStakeError(stake: string, balance: number) {
  if (!stake.trim()) return '请输入数量'
  // A dot at the end changes nothing: 12. is 12.
  if (!/^\d+\.?$/.test(stake.trim())) return '请输入整数数量'
  if (Number(stake) === 0) return '数量需大于0'
  return Number(stake) > balance ? '不能超过余额数量' : ''
}
