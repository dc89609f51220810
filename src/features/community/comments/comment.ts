import type { CommunityComment } from '@/api/community'
import type { ShownComment } from '@/domain/comments/comment'
import { changeById, changeEachById } from '@/screen/changes'
import type { Sync } from '@/screen/changes'

declare module '@/screen/changes' {
  interface ChangingRecords {
    postComment: Pick<PostComment, 'liked' | 'likes' | 'replies'>
  }
}

/** A comment on a post with its replies, or a single reply. */
export interface PostComment extends ShownComment {
  id: string
  uid: string
  replies: readonly PostComment[]
}

export function readComment(record: CommunityComment, viewerId?: string | number | null): PostComment {
  const { reply_id, author, content, create_time, relevance_id, count_start, reply, children } = record
  return {
    id: String(reply_id),
    uid: String(author?.uid ?? ''),
    name: author?.nickname ?? '',
    avatar: author?.avatar ?? '',
    text: content,
    time: create_time,
    liked: Boolean(relevance_id), // only set if the viewer likes the comment
    likes: count_start,
    replyToName: reply?.nickname,
    isOwn: viewerId != null && author != null && String(author.uid) === String(viewerId),
    replies: (children ?? []).map(child => readComment(child, viewerId)),
  }
}

const applyToComment = changeById('id')
const applyToReplies = changeEachById('id')

/** Applies changes of comments and replies to a list. */
export const commentSync: Sync<PostComment> = {
  postComment(comment, change) {
    const isReply = comment.replies.some(({ id }) => id === change.id)
    return isReply
      ? { ...comment, replies: applyToReplies([...comment.replies], change) }
      : applyToComment(comment, change)
  },
}
