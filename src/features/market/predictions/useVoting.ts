import { reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { getServerTime } from '@/platform/serverTime'
import { requireLogin } from '@/screen/requireLogin'
import { isOver } from './question'
import type { Question, Side } from './question'

export type VoteTarget = Pick<Question, 'id' | 'title'> & { side: Side }

/** State of the sheet in which the user stakes beans on one side of a question, see `QuestionVote.vue`. */
export function useVoting() {
  const open = ref(false)
  const target = shallowRef<VoteTarget>()

  function openVote({ id, title, deadline }: Pick<Question, 'id' | 'title' | 'deadline'>, side: Side) {
    if (isOver({ deadline }, getServerTime())) return toast('该预测已截止，不能再投入')
    requireLogin(() => {
      if (!id) return toast('预测信息不存在')
      target.value = { id, title, side }
      open.value = true
    })
  }

  return reactive({ open, target, openVote })
}
