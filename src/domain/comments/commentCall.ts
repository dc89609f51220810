import { replyCreateApi } from '@/api/community'
import type { CommunityComment } from '@/api/community'
import { getNoticeList } from '@/api/notices'
import type { Id } from '@/api/parameters'
import { sendComment } from '@/api/trade'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { useAppStore } from '@/session/store'

/**
 * A comment or a reply, below a post or a listing. The fields are named as in the requests. `typ` 0: second-hand goods,
 * 1: a wish.
 */
type CommentInput = { content: string } & (
  { post: Id; reply_id: Id } | { listing: Id; typ: 0 | 1; comment_id: Id; reply_uid?: Id }
)

interface SentComment {
  message?: string
  /** Only used for posts, where the server returns the new comment. */
  comment?: CommunityComment | null
}

/** The user's interaction notices (互动消息). They also list the comments that the user has written. */
const fetchLatestNotices = async () => (await getNoticeList({ type: '1', page: 1, limit: 20 })).data.list

interface Notice {
  /** 1: second-hand goods, 2: a wish, 3: a post. */
  pk_type: number
  product?: { id: Id; community_id: Id }
}

/** Whether a notice is about the post or listing below which the comment was written. */
function isAbout({ pk_type, product }: Notice, comment: CommentInput) {
  if ('post' in comment) return pk_type === 3 && String(product?.community_id) === String(comment.post)
  return pk_type === comment.typ + 1 && String(product?.id) === String(comment.listing)
}

export const commentCall = createIdempotentCall('comment', {
  async send(input: CommentInput): Promise<SentComment> {
    if ('post' in input) {
      const { post, ...comment } = input
      const { message, data } = await replyCreateApi(post, comment)
      return { message, comment: data }
    }
    const { listing, ...comment } = input
    return { message: (await sendComment(listing, comment)).message }
  },
  existingIds: async () => (await fetchLatestNotices()).map(({ comment_id }) => comment_id),
  async find(input, isNew): Promise<SentComment | undefined> {
    const sentNotice = (await fetchLatestNotices()).find(
      notice => notice.notice === input.content && isAbout(notice, input) && isNew(notice.comment_id),
    )
    if (!sentNotice) return undefined
    const { uid = 0, nickname = '', avatar = '' } = useAppStore().userInfo ?? {}
    return {
      comment: {
        reply_id: sentNotice.comment_id,
        content: input.content,
        create_time: '刚刚',
        count_start: 0,
        author: { uid: Number(uid), nickname, avatar },
      },
    }
  },
  scope: JSON.stringify, // two different comments can be sent at the same time
  resultPage: '互动消息',
  action: () => '发送这条评论',
})
