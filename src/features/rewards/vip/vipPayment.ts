import { getVipOrder, payVipOrder } from '@/api/vip'
import type { Id } from '@/api/parameters'
import { createPayment } from '@/domain/money/pay'

export const vipPayment = createPayment('vip', {
  start: (id: Id, way) => payVipOrder(id, way),
  isPaid: async id => (await getVipOrder(id)).data.paid === 1,
  askBeforeRepeating: () => '开通会员',
})
