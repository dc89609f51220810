import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  createMarketComment,
  createMarketNewsComment,
  getMarketComments,
  getMarketNewsComments,
  likeMarketComment,
  likeMarketNewsComment,
  unlikeMarketComment,
  unlikeMarketNewsComment,
} from '@/api/news'
import type { MarketCommentPage, MarketCommentRecord } from '@/api/news'
import type { Id, Paging } from '@/api/parameters'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { toast } from '@/platform/feedback'
import { announceChange, changeById, useChanges } from '@/screen/changes'
import type { Sync } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import { usePagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { useAppStore } from '@/session/store'
import { readComments, toThreads, getReplyToName } from './comments'
import type { MarketComment } from './comments'

declare module '@/screen/changes' {
  interface ChangingRecords {
    marketComment: Pick<MarketComment, 'liked' | 'likes'>
  }
}

/** The subject of the comments: an article or a category. */
type CommentSubject = { article: string } | { category: string }

const fetchComments = (subject: CommentSubject, paging: Paging) =>
  'article' in subject ? getMarketNewsComments(subject.article, paging) : getMarketComments({ ...subject, ...paging })

/** Maximum number of pages to search for a comment. */
const MAX_PAGES = 20

/**
 * Fetches the pages that can contain a new comment, one after the other: only the first one, or for a reply all up to
 * the page with the comment `parent_id`.
 */
async function* fetchPages({ about, parent_id }: { about: CommentSubject; parent_id: Id }) {
  for (let page = 1; page <= MAX_PAGES; page++) {
    const { list } = (await fetchComments(about, { page, limit: 50 })).data
    const rows = list.flatMap(row => [row, ...(row.replies ?? [])])
    yield rows
    if (!parent_id || !list.length || rows.some(({ id }) => String(id) === String(parent_id))) return
  }
  throw new Error(`The comment is not on the first ${MAX_PAGES} pages`)
}

/**
 * Writes a comment, or a reply to the comment `parent_id`. `about` is the subject. Requests on the phone are stored
 * with this field name, so it has to stay. The server replies with the newest comments, the new one, or nothing.
 */
const marketCommentCall = createIdempotentCall('market_comment', {
  async send({
    about,
    ...comment
  }: {
    about: CommentSubject
    parent_id: Id
    content: string
  }): Promise<MarketCommentPage | MarketCommentRecord | null> {
    const reply = await ('article' in about
      ? createMarketNewsComment(about.article, comment)
      : createMarketComment({ ...about, ...comment }))
    return reply.data
  },
  async existingIds(comment) {
    const ids: Id[] = []
    for await (const rows of fetchPages(comment)) ids.push(...rows.map(({ id }) => id))
    return ids
  },
  async find(comment, isNew) {
    const { uid } = useAppStore()
    for await (const rows of fetchPages(comment)) {
      const ownComment = rows.find(
        row => isNew(row.id) && String(row.uid) === String(uid) && row.content === comment.content,
      )
      if (ownComment) return ownComment
    }
  },
  scope: JSON.stringify,
  action: () => '发送这条评论',
})

/** Number of new comments without an id from the server, for their keys. */
let localCommentCount = 0

/** The comment that is being replied to, and the top comment of its thread. */
type ReplyTarget = MarketComment & { topComment: MarketComment }

/** The comments on an article or a category, the user's draft, and the actions. */
export function useMarketComments(subject: CommentSubject) {
  const subjectKey = 'article' in subject ? `news ${subject.article}` : subject.category
  const [like, unlike] =
    'article' in subject ? [likeMarketNewsComment, unlikeMarketNewsComment] : [likeMarketComment, unlikeMarketComment]
  const sync: Sync<MarketComment> = { marketComment: changeById('key') }
  /** The user's comments since the list was loaded, and newer versions of loaded ones. */
  const newerComments = shallowRef<readonly MarketComment[]>([])
  useChanges<MarketComment>(sync, change => {
    newerComments.value = change(newerComments.value)
  })

  /** Number of comments on the server. */
  const total = ref(0)
  /**
   * Keys of all comments that the server has sent, without the replies inside a comment, which `total` doesn't count.
   */
  const countedKeys = new Set<string>()
  /** Number of comments that the user has written since the list was loaded, without replies. */
  const newCount = ref(0)
  const updateTotal = (page: MarketCommentPage) => {
    total.value = page.total || page.list.length
  }

  const list = usePagedList(
    async (page, limit) => {
      const known = { comments: newerComments.value, count: newCount.value }
      const { data } = await fetchComments(subject, { page, limit })
      const rowsWithReplies = data.list.map(row => readComments(subjectKey, [row]))
      for (const [comment] of rowsWithReplies) countedKeys.add(comment!.key)
      return { list: rowsWithReplies.flat(), extra: { data, isReload: page === 1, known } }
    },
    { key: ({ key }) => key, sync },
  )
  watch(
    () => list.extra,
    reply => {
      if (!reply) return
      updateTotal(reply.data)
      if (!reply.isReload) return
      // The reply may lack what the user has sent since the request.
      newerComments.value = newerComments.value.filter(comment => !reply.known.comments.includes(comment))
      newCount.value -= reply.known.count
      total.value += newCount.value
    },
    { flush: 'sync' },
  )
  const loadedCount = computed(() => list.items.filter(({ key }) => countedKeys.has(key)).length)

  const threads = computed(() => {
    const newerKeys = new Set(newerComments.value.map(({ key }) => key))
    return toThreads([...newerComments.value, ...list.items.filter(({ key }) => !newerKeys.has(key))])
  })

  const replyTarget = shallowRef<ReplyTarget>()
  const getDraftKey = () => `market ${subjectKey} ${replyTarget.value?.id ?? ''}`
  const draft = useCommentDraft(getDraftKey, {
    onStart: () => marketCommentCall.fetchExistingIds({ about: subject, parent_id: replyTarget.value?.id ?? 0 }),
    onSent: () => {
      replyTarget.value = undefined
    },
  })
  /** Keys of the comments whose replies are all shown. */
  const expanded = reactive(new Set<string>())

  const send = useTask(
    async (content: string) => {
      const target = replyTarget.value
      const reply = await draft.send(() =>
        marketCommentCall.run({ about: subject, parent_id: target?.id ?? 0, content }),
      )
      const newestComments = showNewestComments(reply)
      if (target)
        expanded.add(target.topComment.key) // the reply stays visible when the list is loaded again
      else newCount.value += 1

      // The newest comments lack the user's reply to an older one.
      const isListed = target
        ? newestComments.some(({ key }) => key === target.topComment.key)
        : newestComments.length > 0
      const id = reply && 'id' in reply ? String(reply.id ?? '') : ''
      if (!isListed) showOwnComment({ id, text: content, target })
      toast('评论已发送')
    },
    '评论发送失败',
    { isRunningElsewhere: draft.isSending },
  )

  /** The server may reply to a new comment with the newest ones. Returns them, or an empty list. */
  function showNewestComments(reply: MarketCommentPage | MarketCommentRecord | null) {
    if (!reply || !('list' in reply) || !reply.list?.length) return []
    updateTotal(reply)
    const newestComments = readComments(subjectKey, reply.list)
    newerComments.value = newestComments
    return newestComments
  }

  /** Shows what the user has just written. A reply becomes the first one of its thread, which is always shown. */
  function showOwnComment({ id, text, target }: { id: string; text: string; target?: ReplyTarget }) {
    const ownComment: MarketComment = {
      id,
      key: `${subjectKey} ${id || `new ${++localCommentCount}`}`,
      uid: '', // without it, a tap on 我 opens no profile
      parentId: target?.topComment.id ?? '',
      name: '我',
      text,
      time: '刚刚',
      likes: 0,
      liked: false,
      replyToName: target && getReplyToName(target, target.topComment),
    }
    newerComments.value = [ownComment, ...newerComments.value]
    if (!target) total.value += 1
    if (!id) void list.refresh({ silent: true }) // without its id, the comment can't be liked or replied to
  }

  /** Without an id, tells the user to wait. */
  function checkId({ id }: MarketComment) {
    if (!id) toast('评论刚刚发出，请稍后再试')
    return Boolean(id)
  }

  return reactive({
    list,
    threads,
    total,
    hasMore: computed(() => !list.finished && loadedCount.value + newCount.value < total.value),
    draft: draft.text,
    replyTarget,
    expanded,
    send,
    like: (comment: MarketComment) =>
      checkId(comment) &&
      toggleLike(comment.key, comment, {
        show: state => announceChange('marketComment', comment.key, state),
        send: liked => (liked ? like : unlike)(comment.id),
      }),
    startReply: (comment: MarketComment, topComment: MarketComment) => {
      if (checkId(comment)) replyTarget.value = { ...comment, topComment }
    },
  })
}

export type MarketComments = ReturnType<typeof useMarketComments>
