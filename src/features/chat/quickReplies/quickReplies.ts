import { createQuickReply, deleteQuickReply, getUserQuickReplyList, updateQuickReply } from '@/api/chats'
import type { QuickReply, QuickReplyPage } from '@/api/chats'
import type { Id } from '@/api/parameters'
import { createDeletion } from '@/session/deletion'
import { withReadBack } from '@/session/withReadBack'

/** A quick reply. It can't be changed if its id is unknown. */
export type QuickReplyItem = QuickReply & { id: Id | undefined }

export const readQuickReplies = ({ list }: QuickReplyPage): QuickReplyItem[] => list
  .map(({ reply_id: id, content, sort = 0, status = 1 }) => ({ id, content: content.trim(), sort, status })) // without a status, a reply is offered in chats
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

/** Changes the text of a quick reply. Without an id, creates one. After a lost reply, looks for the text, because nothing else changes. */
export const saveReply = (id: Id | undefined, reply: QuickReply) => withReadBack<unknown>(
  id === undefined ? createQuickReply(reply) : updateQuickReply(id, reply),
  async () => (await fetchOwnReplies(MAX_REPLIES)).find(saved => (id === undefined || saved.id === id) && saved.content === reply.content),
)

export const quickReplyDeletion = createDeletion('quick_reply_deletion', {
  remove: (id: Id) => deleteQuickReply(id),
  isGone: async id => (await fetchOwnReplies(MAX_REPLIES)).every(reply => reply.id !== id),
})
