import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { InteractionNotice } from '@/api/notices'
import type { Id } from '@/api/parameters'
import { replyComment } from '@/api/trade'
import { commentCall } from '@/domain/comments/commentCall'
import { getUserDisplayName } from '@/domain/people/names'
import { toast } from '@/platform/feedback'
import { explainFailure } from '@/screen/problem'
import { useTask } from '@/screen/useTask'
import { isAboutPost } from './notice'

/** Replies to a comment. For a listing, the thread of the comment has to be loaded first. */
export function useReply() {
  const open = ref(false)
  const text = ref('')
  const selectedNotice = shallowRef<InteractionNotice>()
  let thread: Promise<Id> | undefined

  const fetchThread = async ({ comment_id, product, pk_type }: InteractionNotice) =>
    (await replyComment(comment_id, { pk_id: product?.id ?? 0, pk_type: pk_type as 1 | 2 })).data.parent_id

  function start(notice: InteractionNotice) {
    selectedNotice.value = notice
    open.value = true
    thread = isAboutPost(notice) ? undefined : fetchThread(notice)
    thread?.catch(async error => toast(await explainFailure(error)))
  }

  const send = useTask(async (content: string) => {
    const notice = selectedNotice.value!
    const { product, comment_id, pk_type, reply } = notice
    if (isAboutPost(notice)) {
      const { message } = await commentCall.run({ post: product?.community_id ?? '', content, reply_id: comment_id || 0 })
      toast(message || '回复成功')
    } else {
      thread = thread!.catch(() => fetchThread(notice))
      await commentCall.run({ listing: product?.id ?? '', typ: pk_type === 2 ? 1 : 0, comment_id: await thread, content, reply_uid: reply?.uid })
      toast('回复成功')
    }
    if (selectedNotice.value === notice) open.value = false
  })

  watch(open, (isOpen) => { if (!isOpen) text.value = '' })

  const name = computed(() => selectedNotice.value?.reply ? getUserDisplayName(selectedNotice.value.reply) : '')
  return reactive({ open, text, name, send, start })
}
