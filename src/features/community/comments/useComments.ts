import { computed, reactive, ref, shallowRef, toRefs, toValue, watch } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { getPostComments, replyDeleteApi, likeComment } from '@/api/community'
import type { Id } from '@/api/parameters'
import { commentCall } from '@/domain/comments/commentCall'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { showModal, toast } from '@/platform/feedback'
import { announceChange, announceRemoval, useChanges } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import { requireLogin } from '@/screen/requireLogin'
import { usePagedList } from '@/screen/usePagedList'
import type { PagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'
import { createDeletion } from '@/session/deletion'
import { useAppStore } from '@/session/store'
import { commentSync, readComment } from './comment'
import type { PostComment } from './comment'

/** Maximum number of pages to search for a deleted comment. */
const MAX_PAGES = 20

const deletion = createDeletion('post_comment_deletion', {
  remove: ({ id }: { post: Id; id: string }) => replyDeleteApi(id),
  async isGone({ post, id }) {
    for (let page = 1; page <= MAX_PAGES; page++) {
      const { list } = (await getPostComments(post, { page, limit: 50 })).data
      if (!list.length) return true
      if (list.some(comment => [comment, ...(comment.children ?? [])].some(({ reply_id }) => String(reply_id) === id)))
        return false
    }
    throw new Error('too many comments to search')
  },
})

/** The comments on a post. A comment is only sent if `checkPermission` returns true. */
export function useComments(postId: MaybeRefOrGetter<string>, checkPermission: () => Promise<boolean>) {
  const store = useAppStore()
  /** Number of comments and replies, as counted by the server. */
  const total = ref(0)
  /** Comments written here since the list was loaded. */
  const newComments = shallowRef<readonly PostComment[]>([])
  useChanges<PostComment>(commentSync, change => {
    newComments.value = change(newComments.value)
  })

  const list = usePagedList(
    async (page, limit) => {
      const idsBefore = newComments.value.map(({ id }) => id)
      const { data } = await getPostComments(toValue(postId), { page, limit })
      const comments = data.list.map(record => readComment(record, store.uid))
      return {
        list: comments,
        count: data.count,
        extra: {
          total: data.all,
          knownIds: new Set([...idsBefore, ...comments.map(({ id }) => id)]),
          isReload: page === 1,
        },
      }
    },
    { key: ({ id }) => id, onReturn: 'always', sync: commentSync },
  )
  watch(
    () => list.extra,
    reply => {
      if (!reply) return
      // Comments written during the request aren't in its reply.
      const missedComments = newComments.value.filter(({ id }) => !reply.knownIds.has(id))
      total.value = reply.total + missedComments.length
      if (reply.isReload) newComments.value = missedComments
    },
    { flush: 'sync' },
  )

  const threads = computed(() => {
    const newIds = new Set(newComments.value.map(({ id }) => id))
    return [...newComments.value, ...list.items.filter(({ id }) => !newIds.has(id))]
  })

  function changeTotal(difference: number) {
    total.value = Math.max(0, total.value + difference)
    announceChange('post', toValue(postId), { commentCount: total.value })
  }

  const replyTarget = shallowRef<PostComment>()
  /** Id of the user's last comment, to scroll to it. */
  const lastWrittenId = ref('')
  const draftKey = () => `post ${toValue(postId)} ${replyTarget.value?.id ?? ''}`
  const draft = useCommentDraft(draftKey, {
    onStart: () => commentCall.fetchExistingIds(),
    onSent: () => {
      replyTarget.value = undefined
    },
  })

  const send = useTask(
    async (content: string) => {
      if (!(await checkPermission())) return
      // In the request, the comment that is answered, or 0. In records, `reply_id` is a comment's own id.
      const reply_id = replyTarget.value?.id ?? 0
      const { comment: record, message } = await draft.send(() =>
        commentCall.run({ post: toValue(postId), reply_id, content }),
      )
      if (record?.reply_id) {
        const comment = readComment(record, store.uid)
        const thread = threads.value.find(
          ({ id, replies }) => id === reply_id || replies.some(reply => reply.id === reply_id),
        )
        if (thread) announceChange('postComment', thread.id, { replies: [...thread.replies, comment] })
        else newComments.value = [comment, ...newComments.value]
        changeTotal(1)
        lastWrittenId.value = comment.id
      } else {
        // Some servers don't return the new comment, so it is found in the list by its text.
        await list.refresh({ silent: true })
        changeTotal(0) // updates the total on other pages; the refresh has already counted the new comment
        const allComments = threads.value.flatMap(thread => [thread, ...thread.replies])
        lastWrittenId.value = allComments.findLast(({ isOwn, text }) => isOwn && text === content)?.id ?? ''
      }
      toast(message || '评论成功')
    },
    '评论失败，请重试',
    { isRunningElsewhere: draft.isSending },
  )

  const like = ({ id, liked = false, likes = 0 }: PostComment) =>
    toggleLike(
      `post comment ${id}`,
      { liked, likes },
      {
        show: change => announceChange('postComment', id, change),
        send: liked => likeComment(id, { status: liked ? 1 : 0 }),
      },
    )

  const remove = useTask(
    async ({ id, replies }: PostComment) => {
      const { confirm } = await showModal({
        content: replies.length ? '确定删除该评论和它的回复吗？' : '确定删除该评论吗？',
        confirmText: '删除',
        danger: true,
      })
      if (!confirm) return
      await deletion.run({ post: toValue(postId), id })
      announceRemoval('postComment', id)
      changeTotal(-1 - replies.length)
      if (replyTarget.value?.id === id) replyTarget.value = undefined
    },
    '删除失败，请重试',
    { key: ({ id }) => `delete post comment ${id}` },
  )

  return reactive({
    list: reactive({ ...toRefs(list), items: threads }) as PagedList<PostComment>,
    total,
    lastWrittenId,
    draft: draft.text,
    replyTarget,
    isSending: computed(() => send.running),
    send: (content: string) => requireLogin(() => send.run(content)),
    like,
    remove,
    replyTo: (comment: PostComment) =>
      requireLogin(() => {
        replyTarget.value = comment
      }),
  })
}

export type Comments = ReturnType<typeof useComments>
