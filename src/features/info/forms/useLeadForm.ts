import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { asMember } from '@/screen/asMember'
import { useDraft } from '@/screen/useDraft'
import { useFormCheck } from '@/screen/useFormCheck'
import { useTask } from '@/screen/useTask'

/** In ms: long enough to read that it went well. */
const STAYS = 2000

interface Form<Fields> {
  /** Names what is kept on the phone until the form is sent. */
  draft: string
  fields: Fields
  /** What is wrong with each field, in the order in which it is said. */
  check: (fields: Fields) => Partial<Record<keyof Fields, string>>
  /** Answers `false` when the person thinks better of it. */
  send: (fields: Fields) => Promise<unknown>
  /** Where to go when it was sent; who is elsewhere by then goes there on coming back. */
  leave: () => unknown
}

/** A form that anybody may fill in, and a member sends, once. */
export function useLeadForm<Fields extends Record<string, string>>({ draft, fields, check, send, leave }: Form<Fields>) {
  const { forget } = useDraft(draft, '', fields)
  const { wrong, passes } = useFormCheck(fields)
  const { visible } = usePage()
  const sent = ref(false)
  const isOver = ref(false)
  let ends: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(ends))
  watch(computed(() => isOver.value && visible.value), (now) => { if (now) leave() })

  const sending = useTask(async () => {
    if (await send({ ...fields }) === false) return
    forget()
    toast('提交成功', 'success')
    sent.value = true
    ends = setTimeout(() => { isOver.value = true }, STAYS)
  })

  const submit = () => asMember(() => { if (passes(check(fields))) void sending.run() })

  /** Stands at its field, until that is changed. */
  const errorAt = (field: keyof Fields) => wrong.value === field ? check(fields)[field] : ''

  return reactive({ fields, errorAt, sent, sending, submit })
}
