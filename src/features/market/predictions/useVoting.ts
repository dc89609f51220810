import { reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { asMember } from '@/screen/asMember'
import type { Question, Side } from './question'

export type Asked = Pick<Question, 'id' | 'title'> & { side: Side }

/** Which question somebody is about to answer, and how; see `QuestionVote.vue`. */
export function useVoting() {
  const open = ref(false)
  const asked = shallowRef<Asked>()

  const choose = ({ id, title }: Pick<Question, 'id' | 'title'>, half: 'left' | 'right') => asMember(() => {
    if (!id) return toast('预测信息不存在')
    asked.value = { id, title, side: half === 'left' ? 'yes' : 'no' }
    open.value = true
  })

  return reactive({ open, asked, choose })
}
