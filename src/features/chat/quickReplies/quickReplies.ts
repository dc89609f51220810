import { createQuickReply, deleteQuickReply, getUserQuickReplyList, updateQuickReply } from '@/api/chats'
import type { QuickReply, QuickReplyPage } from '@/api/chats'
import type { Id } from '@/api/parameters'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { createDeletion } from '@/session/deletion'
import { withReadBack } from '@/session/lostReply'

/** A quick reply. It can't be changed if its id is unknown. */
export type QuickReplyItem = QuickReply & { id: Id | undefined }

/** Status of a reply that chats offer. */
export const OFFERED = 1

export const readQuickReplies = ({ list }: QuickReplyPage): QuickReplyItem[] =>
  list
    .map(({ reply_id: id, content, sort = 0, status = OFFERED }) => ({ id, content: content.trim(), sort, status }))
    .filter(({ content }) => content)

/** Sort value that puts a new reply first: 10 above the highest, and at least 100. */
export const getSortForNew = (replies: readonly QuickReply[]) => Math.max(90, ...replies.map(({ sort }) => sort)) + 10

/** Enough to get all of the user's replies with one request. */
const MAX_REPLIES = 1000

/** All of the user's replies. Most users have fewer than the 50 that are requested first. */
export async function fetchOwnReplies(limit = 50): Promise<QuickReplyItem[]> {
  const { data } = await getUserQuickReplyList({ page: 1, limit })
  return data.list.length === limit && limit < MAX_REPLIES ? fetchOwnReplies(MAX_REPLIES) : readQuickReplies(data)
}

/** Creates a quick reply. */
export const newReplyCall = createIdempotentCall('quick_reply', {
  send: async (reply: QuickReply) => ({ message: (await createQuickReply(reply)).message }),
  existingIds: async () => (await fetchOwnReplies(MAX_REPLIES)).map(({ id }) => id),
  async find({ content }, isNew): Promise<{ message?: string } | undefined> {
    // The text comes first, because `isNew` throws for replies without an id.
    const isCreated = (await fetchOwnReplies(MAX_REPLIES)).some(saved => saved.content === content && isNew(saved.id))
    return isCreated ? {} : undefined
  },
  fingerprint: ({ content }) => content,
  askBeforeRepeating: ({ content }) => `新增“${content}”`,
})

/** After a lost reply, looks for the text, because nothing else changes. */
export const changeReply = (id: Id, reply: QuickReply) =>
  withReadBack<unknown>(updateQuickReply(id, reply), async () =>
    (await fetchOwnReplies(MAX_REPLIES)).find(saved => saved.id === id && saved.content === reply.content),
  )

export const quickReplyDeletion = createDeletion('quick_reply_deletion', {
  remove: (id: Id) => deleteQuickReply(id),
  isGone: async id => (await fetchOwnReplies(MAX_REPLIES)).every(reply => reply.id !== id),
})
