import { computed, onScopeDispose, ref, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { asMember } from '@/screen/asMember'
import { useForm } from '@/screen/useForm'

/** In ms: long enough to read that it went well. */
const STAYS = 2000

interface Lead<Fields> {
  fields: Fields
  /** What is wrong with each field, in the order in which it is said. */
  check: (fields: Fields) => Partial<Record<keyof Fields, string>>
  send: (fields: Fields) => Promise<unknown>
  /** Where to go when it was sent; who is elsewhere by then goes there on coming back. */
  leave: () => unknown
}

/** A form that anybody may fill in, and a member sends, once. */
export function useLeadForm<Fields extends Record<string, string>>(name: string, { leave, ...lead }: Lead<Fields>) {
  const { visible } = usePage()
  const sent = ref(false)
  const isOver = ref(false)
  let ends: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(ends))
  watch(computed(() => isOver.value && visible.value), (now) => { if (now) leave() })

  const { fields, errorOf, save } = useForm(name, {
    ...lead,
    done: '提交成功',
    stays: true,
    goOn() {
      sent.value = true
      ends = setTimeout(() => { isOver.value = true }, STAYS)
    },
  })

  return { fields, errorOf, save, sent, submit: () => asMember(save.run) }
}
