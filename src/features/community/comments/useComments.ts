import { computed, reactive, ref, shallowRef, toValue } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { getPostComments, replyDeleteApi, likeComment } from '@/api/community'
import type { Id } from '@/api/parameters'
import { commentCall } from '@/domain/comments/commentCall'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { showModal, toast } from '@/platform/feedback'
import { announceChange, announceRemoval } from '@/screen/changes'
import { toggleLike } from '@/screen/optimisticToggle'
import { requireLogin } from '@/screen/requireLogin'
import { useTask } from '@/screen/useTask'
import { createDeletion } from '@/session/deletion'
import { useAppStore } from '@/session/store'
import { readComment } from './comment'
import type { PostComment } from './comment'
import { useThreads } from './useThreads'

/** Maximum number of pages to search for a deleted comment. */
const MAX_PAGES = 20

const deletion = createDeletion('post_comment_deletion', {
  remove: ({ id }: { post: Id; id: string }) => replyDeleteApi(id),
  async isGone({ post, id }) {
    for (let page = 1; page <= MAX_PAGES; page++) {
      const { list } = (await getPostComments(post, { page, limit: 50 })).data
      if (!list.length) return true
      const commentsAndReplies = list.flatMap(comment => [comment, ...(comment.children ?? [])])
      if (commentsAndReplies.some(({ reply_id }) => String(reply_id) === id)) return false
    }
    throw new Error('too many comments to search')
  },
})

/** The comments on a post. A comment is only sent if `checkPermission` returns true. */
export function useComments(postId: MaybeRefOrGetter<string>, checkPermission: () => Promise<boolean>) {
  const store = useAppStore()
  const { list, total, addComment, changeTotal } = useThreads(postId)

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
      const answeredId = replyTarget.value?.id
      // In the request, `reply_id` is the comment that is answered, or 0. In records, it is a comment's own id.
      const request = { post: toValue(postId), reply_id: answeredId ?? 0, content }
      const { comment: record, message } = await draft.send(() => commentCall.run(request))
      if (record?.reply_id) {
        const comment = readComment(record, store.uid)
        addComment(comment, answeredId)
        lastWrittenId.value = comment.id
      } else {
        lastWrittenId.value = await reloadAndFind(content)
      }
      toast(message || '评论成功')
    },
    '评论失败，请重试',
    { isRunningElsewhere: draft.isSending },
  )

  /** Returns the id of the comment that was just sent, for servers that don't return it. Empty if it isn't found. */
  async function reloadAndFind(content: string) {
    await list.refresh({ silent: true })
    changeTotal(0) // updates the total on other pages; the refresh has already counted the new comment
    const allComments = list.items.flatMap(thread => [thread, ...thread.replies])
    return allComments.findLast(({ isOwn, text }) => isOwn && text === content)?.id ?? ''
  }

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
    list,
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
