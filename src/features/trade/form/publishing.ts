import type { TradeForm } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

const DAY = 86_400_000

/** Puts something new on the market. */
export const publishing = createOperation('listing', {
  send: async ({ kind, form }: { kind: TradeKind, form: TradeForm }) => (await tradeKinds[kind].save(form)).data.id,
  /** Records tell only the day on which they came. */
  async find({ kind, form }, since) {
    const wordsOf = ({ title, desc, price, phone, all_imgs }: Omit<TradeForm, 'id'>) =>
      JSON.stringify([title.trim(), desc.trim(), String(price).trim(), phone, all_imgs.filter(Boolean)])
    const { data: { list } } = await tradeKinds[kind].getOwnList({ status: 1, page: 1, limit: 10 })
    return list.find(listing => wordsOf(listing) === wordsOf(form) && (readTime(listing.release_time)?.getTime() ?? since) > since - DAY)?.id
  },
  about: ({ kind }) => kind,
  where: '发布管理',
  another: ({ form }) => `“${form.title}”已经发布，还要再发布一条吗？`,
})
