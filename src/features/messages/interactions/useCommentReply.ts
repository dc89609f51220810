import { computed, reactive, ref, shallowRef } from 'vue'
import type { InteractionNotice } from '@/api/notices'
import type { Id } from '@/api/parameters'
import { replyComment } from '@/api/trade'
import { commentCall } from '@/domain/comments/commentCall'
import { useCommentDraft } from '@/domain/comments/useCommentDraft'
import { getUserDisplayName } from '@/domain/people/names'
import { toast } from '@/platform/feedback'
import { explainFailure } from '@/screen/problem'
import { useTask } from '@/screen/useTask'
import { isAboutCommunityPost } from './notice'

/** Replies to a comment. On a listing, the reply needs the id of the comment's thread, which has to be loaded first. */
export function useCommentReply() {
  const isOpen = ref(false)
  const selectedNotice = shallowRef<InteractionNotice>()
  let threadIdRequest: Promise<Id> | undefined
  const draft = useCommentDraft(() => `notice ${selectedNotice.value?.pk_type} ${selectedNotice.value?.comment_id}`, {
    onStart: () => commentCall.fetchExistingIds(),
    onSent: () => {
      isOpen.value = false
    },
  })

  /** Despite its name, `replyComment` sends no reply. It finds the comment's thread. */
  const fetchThreadId = async ({ comment_id, product, pk_type }: InteractionNotice) =>
    (await replyComment(comment_id, { pk_id: product?.id ?? 0, pk_type: pk_type as 1 | 2 })).data.parent_id

  function openFor(notice: InteractionNotice) {
    selectedNotice.value = notice
    isOpen.value = true
    threadIdRequest = isAboutCommunityPost(notice) ? undefined : fetchThreadId(notice)
    threadIdRequest?.catch(async error => toast(await explainFailure(error)))
  }

  async function buildReply(notice: InteractionNotice, content: string) {
    const { product, comment_id, pk_type, reply: repliedUser } = notice
    if (isAboutCommunityPost(notice)) return { post: product?.community_id ?? '', content, reply_id: comment_id || 0 }
    const isWish = pk_type === 2
    threadIdRequest = threadIdRequest!.catch(() => fetchThreadId(notice)) // tries again after a failure
    return {
      listing: product?.id ?? '',
      typ: isWish ? (1 as const) : (0 as const),
      comment_id: await threadIdRequest,
      content,
      reply_uid: repliedUser?.uid,
    }
  }

  const send = useTask(
    async (content: string) => {
      const notice = selectedNotice.value!
      const { message } = await draft.send(async () => commentCall.run(await buildReply(notice, content)))
      toast((isAboutCommunityPost(notice) && message) || '回复成功')
    },
    undefined,
    { isRunningElsewhere: draft.isSending },
  )

  /** Name of the user who gets the reply. */
  const name = computed(() => (selectedNotice.value?.reply ? getUserDisplayName(selectedNotice.value.reply) : ''))
  return reactive({ isOpen, text: draft.text, name, send, openFor })
}
