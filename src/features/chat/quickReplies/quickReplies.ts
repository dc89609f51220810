import { createQuickReply, deleteQuickReply, getUserQuickReplyList, updateQuickReply } from '@/api/chats'
import type { QuickReply } from '@/api/chats'
import type { Id } from '@/api/parameters'
import { findRows, firstNonEmptyText, firstPresent, isRecord, valuesOf } from '@/domain/fields'
import { createDeletion } from '@/session/deletion'
import { change } from '@/session/change'

/** A sentence that somebody keeps; without an id it can't be changed. */
export type KnownReply = QuickReply & { id: Id | undefined }

const texts = ['content', 'reply_content', 'reply_text', 'quick_reply', 'text', 'message', 'title']

export const readQuickReplies = (data: unknown): KnownReply[] => findRows(data, 'list').flatMap((row) => {
  const content = isRecord(row) ? firstNonEmptyText(...valuesOf(row, ...texts)) : firstNonEmptyText(row)
  const id = firstPresent(...valuesOf(row, 'reply_id', 'id', 'quick_reply_id'))
  const { sort = 0, status = 1 } = isRecord(row) ? row : {}
  return content ? [{ id: Number(id) || id, content, sort: Number(sort) || 0, status: Number(status) }] : []
})

/** A new one stands before all others. */
export const sortForNew = (replies: readonly QuickReply[]) => Math.max(90, ...replies.map(({ sort }) => sort)) + 10

export const fetchOwnReplies = async (limit = 50) => readQuickReplies((await getUserQuickReplyList({ page: 1, limit })).data)
const ALL = 1000

/** A new one has no id. */
export const saveReply = (id: Id | undefined, reply: QuickReply) => change<unknown>(
  id === undefined ? createQuickReply(reply) : updateQuickReply(id, reply),
  async () => (await fetchOwnReplies(ALL)).find(known => (id === undefined || known.id === id) && known.content === reply.content),
)

export const deletion = createDeletion('quick_reply_deletion', {
  remove: (id: Id) => deleteQuickReply(id),
  isGone: async id => (await fetchOwnReplies(ALL)).every(reply => reply.id !== id),
})
