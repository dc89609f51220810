import { computed, onScopeDispose, ref, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { requireLogin } from '@/screen/requireLogin'
import { useForm } from '@/screen/useForm'

/** Milliseconds that the success message is shown. */
const STAYS = 2000

interface Lead<Fields> {
  fields: Fields
  /** Error messages by field. The first one is shown. */
  check: (fields: Fields) => Partial<Record<keyof Fields, string>>
  send: (fields: Fields) => Promise<unknown>
  /** Opens the next page after sending. If this page is covered, that waits until the user returns. */
  leave: () => unknown
}

/** A form that anybody can fill in. Sending needs a login, and happens once. */
export function useLeadForm<Fields extends Record<string, string>>(name: string, { leave, ...lead }: Lead<Fields>) {
  const { visible } = usePage()
  const sent = ref(false)
  const isOver = ref(false)
  let ends: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(ends))
  watch(computed(() => isOver.value && visible.value), (now) => { if (now) leave() })

  const { fields, errorOf, save } = useForm(name, {
    ...lead,
    successText: '提交成功',
    keepOpen: true,
    afterSend() {
      sent.value = true
      ends = setTimeout(() => { isOver.value = true }, STAYS)
    },
  })

  return { fields, errorOf, save, sent, submit: () => requireLogin(save.run) }
}
