import type { Id } from '@/api/parameters'
import { forwardGroupSupplyV2Batch, forwardGroupSupplyV2BatchModified, getUserSupplyV2ManagementList, publishGroupSupply, publishGroupSupplyV2 } from '@/api/supply'
import { fetchOwnMessages } from '@/domain/messages/ownMessages'
import { wait } from '@/platform/hands'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'
import { buildForwardBody, buildPublishBody, findChanges, goodsName, says } from './bodies'
import { readCard } from './card'
import type { SupplyCard } from './card'
import { toForm } from './form'
import type { CardForm } from './form'
import { cardNames } from './kinds'
import type { CardKind } from './kinds'
import { readForwardOutcome } from './outcome'
import type { ForwardOutcome } from './outcome'

/** What somebody has filled in, and what the goods are called: the body names some by their number alone. */
export interface NewCard {
  body: ReturnType<typeof buildPublishBody>
  goods: string
}

export const toNewCard = (kind: CardKind, form: CardForm, groupId: Id): NewCard => ({ body: buildPublishBody(kind, form, groupId), goods: goodsName(form) })

export const isCard = (card: SupplyCard, { body, goods }: NewCard) =>
  card.kind === body.card_type && goodsName(toForm(card)).toLowerCase() === goods.toLowerCase() && says(card, body)

/** Brings a new card into a group. Answers its number, which is empty where the server doesn't tell. */
export const publishing = createOperation('card', {
  async send({ body, isOlder }: NewCard & { isOlder?: boolean }, id): Promise<Id> {
    if (isOlder) {
      const { card_type, ...card } = body
      await publishGroupSupply({ ...card, post_type: card_type })
      return ''
    }
    const { data } = await publishGroupSupplyV2(body, id)
    const { cardId, payload } = readCard({ data })
    return cardId || (payload.id as Id | undefined) || ''
  },
  /** All that the person has ever published stands there, also what is over by now. */
  async find(card, since) {
    const { body } = card
    const { data } = await getUserSupplyV2ManagementList({ type: body.card_type, status: 'all', behavior: 'all', sent_within_days: 'all', expire_within_days: 'all', keyword: '', page: 1, limit: 20 })
    return data.list.find(({ card_payload, groups }) => isCard(readCard(card_payload), card) && groups.some(({ group_id, entries }) =>
      String(group_id) === String(body.group_id) && entries.some(({ sent_at }) => readTime(sent_at)!.getTime() >= since)))?.card_id
  },
  about: ({ body }) => `${body.group_id} ${body.card_type}`,
  where: '发布管理',
  another: ({ body, goods }) => `刚才的${cardNames[body.card_type]}“${goods}”已经发布，还要再发布一条吗？`,
})

interface Copy extends NewCard {
  forward: ReturnType<typeof buildForwardBody>
  isChanged: boolean
}

/** In ms, for a server that goes from group to group. */
const STILL_AT_IT = 2000

const copying = createOperation('card_copy', {
  async send({ forward, isChanged }: Copy, id) {
    const { data } = await (isChanged ? forwardGroupSupplyV2BatchModified : forwardGroupSupplyV2Batch)(forward, id)
    return { ...readForwardOutcome(data, forward.group_ids), asked: forward.group_ids }
  },
  async find({ forward: { group_ids: asked }, ...card }, since) {
    const look = async () => {
      const found = await Promise.all(asked.map(async id => (await fetchOwnMessages(id, since)).some(message => isCard(readCard(message), card))))
      return asked.filter((_, place) => found[place])
    }
    let done = await look()
    if (done.length && done.length < asked.length) {
      await wait(STILL_AT_IT)
      done = await look()
    }
    if (done.length) return { done, failed: asked.filter(id => !done.includes(id)).map(groupId => ({ groupId, reason: '转发失败' })), asked }
  },
  about: ({ forward }) => forward.card_id,
  where: '群聊',
  another: ({ goods }) => `“${goods}”刚才已经转发，还要再转发一次吗？`,
})

/** What is copied, and what the copy says. */
interface Source {
  card: Pick<SupplyCard, 'cardId' | 'entryId'>
  kind: CardKind
  isOwner: boolean
  form: CardForm
  /** What the card itself says, where the form may say something else. */
  before?: CardForm
}

/** Copies a card into groups. Answers for each of them. */
export async function copyInto(groupIds: readonly Id[], { card, kind, isOwner, form, before = form }: Source): Promise<ForwardOutcome> {
  const changes = findChanges(kind, before, form)
  const send = (ids: readonly Id[]) =>
    copying.run({ ...toNewCard(kind, form, ''), forward: buildForwardBody({ card, groupIds: ids, isOwner, changes }), isChanged: Object.keys(changes).length > 0 })
  const { asked, done, failed } = await send(groupIds)
  // A former copy has turned out to be there: the other groups still wait for theirs.
  const left = groupIds.filter(id => !asked.includes(id))
  if (!left.length) return { done, failed }
  const more = await send(left)
  return { done: [...done, ...more.done], failed: [...failed, ...more.failed] }
}

export const isCopying = (cardId: Id) => copying.isRunning(cardId)
