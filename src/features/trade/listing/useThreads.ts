import { computed, nextTick, reactive, ref, watch } from 'vue'
import type { Id } from '@/api/parameters'
import { commentLike, deleteComment, getChildComment, getCommentList, replyComment } from '@/api/trade'
import type { TradeComment } from '@/api/trade'
import { commentCall } from '@/domain/comments/commentCall'
import { useUnsentWords } from '@/domain/comments/useUnsentWords'
import { tradeKinds } from '@/domain/trade/kinds'
import type { TradeKind } from '@/domain/trade/kinds'
import { showModal, toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { toggleLike } from '@/screen/optimisticToggle'
import { explainFailure } from '@/screen/problem'
import { showError } from '@/screen/showError'
import { useLoad } from '@/screen/useLoad'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { createDeletion, isRefused } from '@/session/deletion'
import { useAppStore } from '@/session/store'
import { addAnswers, ANSWERS_A_PAGE, newThread } from './threads'
import type { Thread } from './threads'

/** The comment that is being replied to. `thread` is 0 for a new comment. */
interface ReplyTarget {
  thread: number
  uid?: number
  name: string
}

const deletion = createDeletion('listing_comment_deletion', {
  remove: ({ id }: { id: Id, pk_id: Id, pk_type: 1 | 2 }) => deleteComment(id),
  isGone: ({ id, ...listing }) => isRefused(replyComment(id, listing)),
})

/** The server may send ids as texts, and a query always has texts. */
const isSame = (one: Id, other: Id) => String(one) === String(other)

/** The comments on a listing, in threads of two levels. */
export function useThreads(kind: TradeKind, listingId: number, { withAccess, scrollToComment }: { withAccess: (act: () => void) => unknown, scrollToComment: (comment?: number) => void }) {
  const { pkType, typ } = tradeKinds[kind]
  const { query } = usePage<'/pages/trade/goodsdetail/index'>()
  const store = useAppStore()
  // Every reload folds all threads.
  const loaded = useLoad(async () => {
    const { data: { list, count } } = await getCommentList(listingId, { pk_type: pkType })
    return { data: reactive({ threads: list.map(newThread), count }) }
  }, { onReturn: 'always', onFailure: async error => toast(await explainFailure(error)) })
  const threads = computed(() => loaded.data?.threads ?? [])

  const fetchAnswers = async (pid: number, page: number) =>
    (await getChildComment(listingId, { pid, page, limit: ANSWERS_A_PAGE })).data.list
  const threadOf = (id: Id) => threads.value.find(({ comment }) => isSame(comment.id, id))

  async function loadReplies({ comment: { id }, answers }: Thread) {
    const before = answers.length
    try {
      const page = await fetchAnswers(id, Math.floor(before / ANSWERS_A_PAGE) + 1)
      const thread = threadOf(id) // the list may have been reloaded, or another tap may have been faster
      if (thread?.answers.length === before) addAnswers(thread, page)
    } catch (error) {
      void showError(error)
    }
  }

  // Writing

  const isReplySheetOpen = ref(false)
  const replyTarget = ref<ReplyTarget>({ thread: 0, name: '' })
  const draftKey = ({ thread, uid = '' } = replyTarget.value) => `${kind} ${listingId} ${thread} ${uid}`
  const { words: text, forget } = useUnsentWords(draftKey, () => commentCall.prepare())

  const openReply = (thread: number, to?: TradeComment) => withAccess(() => {
    replyTarget.value = { thread, uid: to?.uid, name: to?.user.nickname ?? '' }
    isReplySheetOpen.value = true
  })

  const send = useTask(async (content: string) => {
    const to = replyTarget.value
    await commentCall.run({ listing: listingId, typ, comment_id: to.thread, content, ...to.thread && { reply_uid: to.uid } })
    if (replyTarget.value === to) isReplySheetOpen.value = false
    forget(draftKey(to))
    toast('留言成功')
    await loaded.reload({ silent: true })
  })

  const remove = useTask(async ({ id }: TradeComment) => {
    if (!(await showModal({ title: '提示', content: '确定删除该留言吗？', confirmText: '删除', danger: true })).confirm) return
    await deletion.run({ id, pk_id: listingId, pk_type: pkType })
    if (loaded.data) loaded.data.threads = threads.value.filter(({ comment }) => comment.id !== id)
    for (const thread of threads.value) thread.answers = thread.answers.filter(reply => reply.id !== id)
    await loaded.reload({ silent: true })
  })

  const like = (comment: TradeComment) => toggleLike(`listing comment ${comment.id}`, { liked: comment.has_liked === 1, likes: comment.like_count }, {
    show: ({ liked, likes }) => Object.assign(comment, { has_liked: liked ? 1 : 0, like_count: likes }),
    send: liked => commentLike(comment.id, { typ: liked ? 1 : 0, pk_type: 0 }),
  })

  /** Scrolls to the comment that the query names, and opens the reply sheet. */
  async function locate(id: Id, isWanted: () => boolean) {
    const { data } = await replyComment(id, { pk_id: listingId, pk_type: pkType })
    const thread = threadOf(data.parent_id)
    if (!thread || !isWanted()) return
    if (isSame(thread.comment.id, id)) {
      openReply(thread.comment.id, thread.comment)
      return scrollToComment(thread.comment.id)
    }
    for (let page = 1; page <= data.childCommentPage; page++) addAnswers(thread, await fetchAnswers(thread.comment.id, page))
    const found = thread.answers.find(one => isSame(one.id, id))
    if (!found || !isWanted()) return
    openReply(thread.comment.id, found)
    await nextTick()
    scrollToComment(found.id)
  }

  let isLocated = false
  const guard = useStaleGuard()
  watch(() => loaded.data, async (data) => {
    const isWanted = guard.start()
    if (!data || !query.comment_id || isLocated) return
    scrollToComment()
    if (!store.isLogin) return
    isLocated = true // the reply sheet opens once, not on each return
    try {
      await locate(query.comment_id, isWanted)
    } catch (error) {
      toast(await explainFailure(error))
    }
  })

  return reactive({ threads, count: computed(() => loaded.data?.count ?? 0), loadReplies, isReplySheetOpen, text, replyTarget, openReply, send, remove, like })
}
