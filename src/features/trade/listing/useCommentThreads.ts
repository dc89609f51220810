import { computed, nextTick, reactive, ref, watch } from 'vue'
import type { Id } from '@/api/parameters'
import { commentLike, deleteComment, getChildComment, getCommentList, replyComment } from '@/api/trade'
import type { TradeComment } from '@/api/trade'
import { commentCall } from '@/domain/comments/commentCall'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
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
import { addReplies, REPLIES_PER_PAGE, createThread } from './threads'
import type { Thread } from './threads'

/** The comment that is being replied to. `threadId` is the id of its thread's first comment, or 0 for a new comment. */
interface ReplyTarget {
  threadId: number
  uid?: number
  name: string
}

const commentDeletion = createDeletion('listing_comment_deletion', {
  remove: ({ id }: { id: Id; pk_id: Id; pk_type: 1 | 2 }) => deleteComment(id),
  // `replyComment` writes nothing: it asks for the comment's position, which the server refuses once it is deleted.
  isGone: ({ id, ...listing }) => isRefused(replyComment(id, listing)),
})

/** The server may send ids as texts, and a query always has texts. */
const isSameId = (one: Id, other: Id) => String(one) === String(other)

interface Options {
  /** Runs the action if the user may see the listing's comments. Otherwise offers a login or a membership. */
  withAccess: (action: () => void) => unknown
  /** Without an id, scrolls to the first comment. */
  scrollToComment: (commentId?: number) => void
}

/** The comments on a listing, in threads of two levels. */
export function useCommentThreads(kind: TradeKind, listingId: number, { withAccess, scrollToComment }: Options) {
  const { pkType, commentType } = tradeKinds[kind]
  const { query } = usePage<'/pages/trade/goodsdetail/index'>()
  const store = useAppStore()
  // Every reload collapses all threads.
  const comments = useLoad(
    async () => {
      const { list, count } = (await getCommentList(listingId, { pk_type: pkType })).data
      return { data: reactive({ threads: list.map(createThread), count }) }
    },
    { onReturn: 'always', onFailure: async error => toast(await explainFailure(error)) },
  )
  const threads = computed(() => comments.data?.threads ?? [])

  const fetchReplies = async (pid: number, page: number) =>
    (await getChildComment(listingId, { pid, page, limit: REPLIES_PER_PAGE })).data.list
  const findThread = (id: Id) => threads.value.find(({ comment }) => isSameId(comment.id, id))
  const findComment = (id: Id) =>
    threads.value.flatMap(({ comment, replies }) => [comment, ...replies]).find(comment => isSameId(comment.id, id))

  async function loadReplies({ comment: { id }, replies }: Thread) {
    const loadedCount = replies.length
    try {
      const page = await fetchReplies(id, Math.floor(loadedCount / REPLIES_PER_PAGE) + 1)
      const thread = findThread(id) // the list may have been reloaded, or another tap may have been faster
      if (thread?.replies.length === loadedCount) addReplies(thread, page)
    } catch (error) {
      void showError(error)
    }
  }

  // Writing

  const isReplySheetOpen = ref(false)
  const replyTarget = ref<ReplyTarget>({ threadId: 0, name: '' })
  const getDraftKey = () => `${kind} ${listingId} ${replyTarget.value.threadId} ${replyTarget.value.uid ?? ''}`
  const draft = useCommentDraft(getDraftKey, {
    onStart: () => commentCall.fetchExistingIds(),
    onSent: () => {
      isReplySheetOpen.value = false
    },
  })

  const openReplySheet = (threadId: number, comment?: TradeComment) =>
    withAccess(() => {
      replyTarget.value = { threadId, uid: comment?.uid, name: comment?.user.nickname ?? '' }
      isReplySheetOpen.value = true
    })

  const send = useTask(
    async (content: string) => {
      const { threadId, uid } = replyTarget.value
      await draft.send(() =>
        commentCall.run({
          listing: listingId,
          typ: commentType,
          comment_id: threadId,
          content,
          ...(threadId && { reply_uid: uid }),
        }),
      )
      toast('留言成功')
      await comments.reload({ silent: true })
    },
    undefined,
    { isRunningElsewhere: draft.isSending },
  )

  const remove = useTask(
    async ({ id }: TradeComment) => {
      const { confirm } = await showModal({
        title: '提示',
        content: '确定删除该留言吗？',
        confirmText: '删除',
        danger: true,
      })
      if (!confirm) return
      await commentDeletion.run({ id, pk_id: listingId, pk_type: pkType })
      if (comments.data) comments.data.threads = threads.value.filter(({ comment }) => comment.id !== id)
      for (const thread of threads.value) thread.replies = thread.replies.filter(reply => reply.id !== id)
      await comments.reload({ silent: true })
    },
    '删除失败，请重试',
    { key: ({ id }) => `delete listing comment ${id}` },
  )

  function like({ id, has_liked, like_count }: TradeComment) {
    return toggleLike(
      `listing comment ${id}`,
      { liked: has_liked === 1, likes: like_count },
      {
        show({ liked, likes }) {
          const comment = findComment(id) // a reload replaces the comments
          if (comment) Object.assign(comment, { has_liked: liked ? 1 : 0, like_count: likes })
        },
        send: liked => commentLike(id, { typ: liked ? 1 : 0, pk_type: 0 }), // `pk_type` 0: a comment
      },
    )
  }

  // The comment that the query names, such as in a notice about a reply

  /** Scrolls to the comment, and opens the reply sheet. */
  async function openLinkedComment(id: Id, isCurrent: () => boolean) {
    // Finds the comment's thread, and the page of replies that contains it.
    const { data } = await replyComment(id, { pk_id: listingId, pk_type: pkType })
    const thread = findThread(data.parent_id)
    if (!thread || !isCurrent()) return
    if (isSameId(thread.comment.id, id)) {
      openReplySheet(thread.comment.id, thread.comment)
      return scrollToComment(thread.comment.id)
    }
    for (let page = 1; page <= data.childCommentPage; page++)
      addReplies(thread, await fetchReplies(thread.comment.id, page))
    const linkedReply = thread.replies.find(reply => isSameId(reply.id, id))
    if (!linkedReply || !isCurrent()) return
    openReplySheet(thread.comment.id, linkedReply)
    await nextTick()
    scrollToComment(linkedReply.id)
  }

  let hasOpenedLinkedComment = false
  const guard = useStaleGuard()
  watch(
    () => comments.data,
    async data => {
      const isCurrent = guard.start()
      if (!data || !query.comment_id || hasOpenedLinkedComment) return
      // A link by an earlier app version also names the comment that its sender was replying to.
      const isShared = Boolean(query.uid)
      if (isShared) return
      scrollToComment()
      if (!store.isLogin) return // visitors can't reply
      hasOpenedLinkedComment = true // the reply sheet opens once, not on each return
      try {
        await openLinkedComment(query.comment_id, isCurrent)
      } catch (error) {
        toast(await explainFailure(error))
      }
    },
  )

  return reactive({
    threads,
    count: computed(() => comments.data?.count ?? 0),
    loadReplies,
    isReplySheetOpen,
    text: draft.text,
    replyTarget,
    openReplySheet,
    send,
    remove,
    like,
  })
}
