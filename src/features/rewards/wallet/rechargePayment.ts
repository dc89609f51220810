import { getRechargeResult, recharge } from '@/api/wallet'
import { createPayment } from '@/domain/money/pay'

/** Adds money to the balance. `type` is the payment method. */
export const rechargePayment = createPayment('recharge', {
  start: (amount: { rechar_id: number; price: string }, type) => recharge({ ...amount, type }),
  isPaid: async (_, orderId) => Boolean(orderId) && (await getRechargeResult(orderId!)).data.paid === 1,
  askBeforeRepeating: ({ price }) => `充值¥${price}`,
})
