import { createQuickReply, deleteQuickReply, getUserQuickReplyList, updateQuickReply } from '@/api/chats'
import type { QuickReply, QuickReplyPage } from '@/api/chats'
import type { Id } from '@/api/parameters'
import { createDeletion } from '@/session/deletion'
import { withReadBack } from '@/session/withReadBack'

/** Without an id, a quick reply can't be changed. */
export type KnownReply = QuickReply & { id: Id | undefined }

export const readQuickReplies = ({ list }: QuickReplyPage): KnownReply[] => list
  .map(({ reply_id: id, content, sort = 0, status = 1 }) => ({ id, content: content.trim(), sort, status }))
  .filter(({ content }) => content)

/** New replies stand first. */
export const sortForNew = (replies: readonly QuickReply[]) => Math.max(90, ...replies.map(({ sort }) => sort)) + 10

export const fetchOwnReplies = async (limit = 50) => readQuickReplies((await getUserQuickReplyList({ page: 1, limit })).data)
const ALL = 1000

/** Without an id, creates a new one. */
export const saveReply = (id: Id | undefined, reply: QuickReply) => withReadBack<unknown>(
  id === undefined ? createQuickReply(reply) : updateQuickReply(id, reply),
  async () => (await fetchOwnReplies(ALL)).find(known => (id === undefined || known.id === id) && known.content === reply.content),
)

export const deletion = createDeletion('quick_reply_deletion', {
  remove: (id: Id) => deleteQuickReply(id),
  isGone: async id => (await fetchOwnReplies(ALL)).every(reply => reply.id !== id),
})
