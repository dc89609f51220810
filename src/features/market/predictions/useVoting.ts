import { reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { getServerTime } from '@/platform/serverTime'
import { requireLogin } from '@/screen/requireLogin'
import { isOver } from './question'
import type { Question, Side } from './question'

export type Asked = Pick<Question, 'id' | 'title'> & { side: Side }

/** The question and the side for which the popup is open; see `QuestionVote.vue`. */
export function useVoting() {
  const open = ref(false)
  const asked = shallowRef<Asked>()

  function choose({ id, title, until }: Pick<Question, 'id' | 'title' | 'until'>, half: 'left' | 'right') {
    if (isOver({ until }, getServerTime())) return toast('该预测已截止，不能再投入')
    requireLogin(() => {
      if (!id) return toast('预测信息不存在')
      asked.value = { id, title, side: half === 'left' ? 'yes' : 'no' }
      open.value = true
    })
  }

  return reactive({ open, asked, choose })
}
