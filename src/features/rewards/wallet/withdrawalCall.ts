import { getWithdrawals, withdraw } from '@/api/wallet'
import type { Withdrawal } from '@/api/wallet'
import { toCents } from '@/domain/money/amount'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { describeAccount } from './withdrawal'

/** `account` describes the target account, without the full card number: 尾号1246的银行卡 */
type Payout = Withdrawal & { account: string }

const fetchLatest = async () => (await getWithdrawals({ page: 1, limit: 10 })).data.list

export const withdrawalCall = createIdempotentCall('withdrawal', {
  secret: ['bank_code'],
  send: async ({ account: _, ...withdrawal }: Payout) => Boolean(await withdraw(withdrawal)),
  existingIds: async () => (await fetchLatest()).map(({ extract_id }) => extract_id),
  find: async ({ extract_type, extract_price }, isNew) => (await fetchLatest())
    .some(one => isNew(one.extract_id) && one.extract_type === extract_type && toCents(one.extract_price) === toCents(extract_price)) || undefined,
  resultPage: '提现记录',
  confirmRepeat: ({ extract_price, account }) => `申请提现¥${extract_price}${account ? `至${account}` : ''}`,
})

/** Requests a withdrawal of commission. */
export const submitWithdrawal = (withdrawal: Withdrawal) => withdrawalCall.run({ ...withdrawal, account: describeAccount(withdrawal) })
