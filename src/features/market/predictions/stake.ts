import { expandQuantity } from '@/platform/typedNumber'

/** Stakes are whole beans, up to the balance. */
const getMaxStake = (balance: number) => Math.max(0, Math.floor(balance))

/** Writes the typed amount in plain digits, such as 20000 for 2万, and limits it to the balance. */
export function limitStake(typed: string, balance: number) {
  const stake = expandQuantity(typed).replace(/^0+(?=\d)/, '')
  const exceedsBalance = Number(stake) > getMaxStake(balance)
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
