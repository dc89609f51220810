import { computed, onScopeDispose, ref, watch } from 'vue'
import { usePage } from '@/platform/pages'
import { requireLogin } from '@/screen/requireLogin'
import { useForm } from '@/screen/useForm'

/** Milliseconds that the success message is shown. */
const SUCCESS_DURATION = 2000

interface LeadFormOptions<Fields> {
  fields: Fields
  /** Error messages by field. The first one is shown. */
  check: (fields: Fields) => Partial<Record<keyof Fields, string>>
  send: (fields: Fields) => Promise<unknown>
  /** Opens the next page after sending. If this page is covered, that waits until the user returns. */
  openNextPage: () => unknown
}

/**
 * A form by which possible customers (leads) contact the company. Anybody can fill it in. Sending needs a login.
 * Once the form is sent, `isSent` is true, and the page hides its button. `name` identifies the form's draft.
 */
export function useLeadForm<Fields extends Record<string, string>>(
  name: string,
  { openNextPage, ...formOptions }: LeadFormOptions<Fields>,
) {
  const { visible } = usePage()
  const isSent = ref(false)
  const isSuccessOver = ref(false)
  let successTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(successTimer))
  watch(
    computed(() => isSuccessOver.value && visible.value),
    canContinue => {
      if (canContinue) openNextPage()
    },
  )

  const { fields, errorOf, save } = useForm(name, {
    ...formOptions,
    successText: '提交成功',
    keepOpen: true,
    afterSend(_, hasNewInput) {
      if (hasNewInput) return // the user wants to send it, too
      isSent.value = true
      successTimer = setTimeout(() => {
        isSuccessOver.value = true
      }, SUCCESS_DURATION)
    },
  })

  return { fields, errorOf, save, isSent, submit: () => requireLogin(save.run) }
}
