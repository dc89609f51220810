import type { SvipPlan } from '@/api/vip'
import { isVip } from '@/domain/membership/vip'
import { formatYuan, toCents } from '@/domain/money/amount'
import type { UserInfo } from '@/session/store'

/** The discount, exact to the cent. Empty if a price is missing. */
export function formatDiscount({ price, cost_price }: SvipPlan['value']) {
  const discount = toCents(cost_price) - toCents(price)
  return Number.isNaN(discount) ? '' : `直降${formatYuan(discount)}元`
}

/** The line below the user's name: the end of the membership, if it has one, or an offer. */
export function getMembershipNote(user: UserInfo) {
  if (!isVip(user)) return '开通享六大特权，省钱又省心'
  return user.svip_endtime ? `${String(user.svip_endtime).slice(0, 10)}到期` : '长期有效'
}
