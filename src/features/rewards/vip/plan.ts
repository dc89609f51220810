import type { SvipPlan } from '@/api/vip'
import { isVip } from '@/domain/membership/vip'
import { formatYuan, toCents } from '@/domain/money/amount'
import type { UserInfo } from '@/session/store'

/** The discount, exact to the cent. */
export const formatDiscount = ({ price, cost_price }: SvipPlan['value']) => `直降${formatYuan(toCents(cost_price) - toCents(price))}元`

/** The line below the user's name: the end of the membership, or an offer. */
export const getMembershipNote = (user: UserInfo) =>
  isVip(user) ? `${String(user.svip_endtime ?? '').slice(0, 10)}到期` : '开通享六大特权，省钱又省心'
