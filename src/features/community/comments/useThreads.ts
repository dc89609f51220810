import { computed, reactive, ref, shallowRef, toRefs, toValue, watch } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { getPostComments } from '@/api/community'
import { announceChange, useChanges } from '@/screen/changes'
import { usePagedList } from '@/screen/usePagedList'
import type { PagedList } from '@/screen/usePagedList'
import { useAppStore } from '@/session/store'
import { commentSync, readComment } from './comment'
import type { PostComment } from './comment'

/**
 * The comments on a post, each with its replies. Comments that the user writes here come first, until a reload brings
 * them in the server's order.
 */
export function useThreads(postId: MaybeRefOrGetter<string>) {
  const store = useAppStore()
  /** Number of comments and replies, as counted by the server. */
  const total = ref(0)
  /** Comments written here since the list was loaded. */
  const newComments = shallowRef<readonly PostComment[]>([])
  useChanges<PostComment>(commentSync, change => {
    newComments.value = change(newComments.value)
  })

  const loadedThreads = usePagedList(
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
    () => loadedThreads.extra,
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
    return [...newComments.value, ...loadedThreads.items.filter(({ id }) => !newIds.has(id))]
  })

  /** Also updates the number of comments on other pages. */
  function changeTotal(difference: number) {
    total.value = Math.max(0, total.value + difference)
    announceChange('post', toValue(postId), { commentCount: total.value })
  }

  /** Shows a comment that was just sent. A reply joins the thread of the comment or reply with the id `answeredId`. */
  function addComment(comment: PostComment, answeredId?: string) {
    const thread = threads.value.find(
      ({ id, replies }) => id === answeredId || replies.some(reply => reply.id === answeredId),
    )
    if (thread) announceChange('postComment', thread.id, { replies: [...thread.replies, comment] })
    else newComments.value = [comment, ...newComments.value]
    changeTotal(1)
  }

  const list = reactive({ ...toRefs(loadedThreads), items: threads }) as PagedList<PostComment>
  return { list, total, addComment, changeTotal }
}
