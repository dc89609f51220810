import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { likeMarketComment, likeMarketNewsComment, unlikeMarketComment, unlikeMarketNewsComment } from '@/api/news'
import type { MarketCommentPage } from '@/api/news'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { toast } from '@/platform/feedback'
import { announceChange, changeById, useChanges } from '@/screen/changes'
import type { Sync } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import { usePagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'
import { readComments, toThreads, getReplyToName } from './comments'
import type { MarketComment } from './comments'
import { fetchComments, marketCommentCall } from './marketCommentCall'
import type { CommentSubject, NewCommentReply } from './marketCommentCall'

declare module '@/screen/changes' {
  interface ChangingRecords {
    marketComment: Pick<MarketComment, 'liked' | 'likes'>
  }
}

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
  /** Shown above the list: the user's comments since it was loaded, and newer versions of its comments. */
  const newerComments = shallowRef<readonly MarketComment[]>([])
  useChanges<MarketComment>(sync, change => {
    newerComments.value = change(newerComments.value)
  })

  // The server's total doesn't count the replies inside a comment. So the next three leave them out.

  /** Number of comments on the server. */
  const total = ref(0)
  /** Number of comments that the user has written since the list was loaded. */
  const newCount = ref(0)
  /** Keys of the comments that the server has sent. */
  const countedKeys = new Set<string>()
  const updateTotal = (page: MarketCommentPage) => {
    total.value = page.total || page.list.length
  }

  const list = usePagedList(
    async (page, limit) => {
      const beforeRequest = { newerComments: newerComments.value, newCount: newCount.value }
      const { data } = await fetchComments(subject, { page, limit })
      const commentsWithReplies = data.list.map(row => readComments(subjectKey, [row]))
      for (const [comment] of commentsWithReplies) countedKeys.add(comment!.key)
      return { list: commentsWithReplies.flat(), extra: { data, isReload: page === 1, beforeRequest } }
    },
    { key: ({ key }) => key, sync },
  )
  watch(
    () => list.extra,
    reply => {
      if (!reply) return
      updateTotal(reply.data)
      if (!reply.isReload) return
      // The list now has what was new before the request. It may lack what the user has sent since.
      const { beforeRequest } = reply
      newerComments.value = newerComments.value.filter(comment => !beforeRequest.newerComments.includes(comment))
      newCount.value -= beforeRequest.newCount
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
      // Counted before `showOwnComment`, which may load the list again.
      if (!target) newCount.value += 1
      else expanded.add(target.topComment.key) // the reply stays visible when the list is loaded again

      const newestComments = showNewestComments(reply)
      // The newest comments lack the user's reply to an older one.
      const isShown = target
        ? newestComments.some(({ key }) => key === target.topComment.key)
        : newestComments.length > 0
      const id = reply && 'id' in reply ? String(reply.id ?? '') : ''
      if (!isShown) showOwnComment({ id, text: content, target })
      toast('评论已发送')
    },
    '评论发送失败',
    { isRunningElsewhere: draft.isSending },
  )

  /** The server may reply to a new comment with the newest ones. Returns them, or an empty list. */
  function showNewestComments(reply: NewCommentReply) {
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

  /** Whether the comment has an id, which likes and replies need. Otherwise tells the user to wait. */
  function checkId({ id }: MarketComment) {
    if (!id) toast('评论刚刚发出，请稍后再试')
    return Boolean(id)
  }

  const toggleCommentLike = (comment: MarketComment) =>
    checkId(comment) &&
    toggleLike(comment.key, comment, {
      show: state => announceChange('marketComment', comment.key, state),
      send: liked => (liked ? like : unlike)(comment.id),
    })

  function startReply(comment: MarketComment, topComment: MarketComment) {
    if (checkId(comment)) replyTarget.value = { ...comment, topComment }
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
    like: toggleCommentLike,
    startReply,
  })
}

export type MarketComments = ReturnType<typeof useMarketComments>
