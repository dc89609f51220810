import { getCommissions } from '@/api/promotion'
import { getBills, getRechargeResult, recharge, transferCommission } from '@/api/wallet'
import { toCents } from '@/domain/money/amount'
import { createPayment } from '@/domain/money/pay'
import { createIdempotentCall } from '@/session/createIdempotentCall'

/** Adds money to the balance. */
export const rechargePayment = createPayment('recharge', {
  start: (amount: { rechar_id: number, price: string }, type) => recharge({ ...amount, type }),
  isPaid: async (_, order) => (await getRechargeResult(Number(order))).data.paid === 1,
  confirmRepeat: ({ price }) => `充值¥${price}`,
})

/** The latest entries of the commission account, then those of the balance. */
const fetchAccounts = async () =>
  (await Promise.all([getCommissions({ page: 1, limit: 10 }), getBills({ type: 0, page: 1, limit: 10 })])).map(({ data }) => data.list)

/** Transfers commission to the balance. After a lost reply, it counts as done if both accounts show the amount. */
export const commissionTransfer = createIdempotentCall('commission_transfer', {
  send: async (transfer: { brokerage: string }) => Boolean(await transferCommission(transfer)),
  // Entries of different accounts can have the same id.
  existingIds: async () => (await fetchAccounts()).flatMap((list, account) => list.map(({ id }) => `${account} ${id}`)),
  // An expense (`pm` 0) of the first account, and an income (`pm` 1) of the second.
  find: async ({ brokerage }, isNew) => (await fetchAccounts()).every((list, account) =>
    list.some(({ id, pm, number }) => isNew(`${account} ${id}`) && pm === account && toCents(number) === toCents(brokerage))) || undefined,
  resultPage: '账单明细',
  confirmRepeat: ({ brokerage }) => `转入¥${brokerage}`,
})
