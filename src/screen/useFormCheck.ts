import { nextTick, ref, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'

/**
 * Checks a form before it is sent. The first thing that is wrong is said, and its field stays marked until it is changed:
 *
 *   const { wrong, passes } = useFormCheck(fields)
 *   if (!passes({ phone: getPhoneError(fields.phone), code: getCodeError(fields.code) })) return
 */
export function useFormCheck<Fields extends Record<string, unknown>>(fields: Fields) {
  const { frame } = usePage()
  const wrong = ref<keyof Fields>()
  watch(() => [wrong.value, wrong.value && fields[wrong.value]], ([field], [before]) => {
    if (field === before) wrong.value = undefined
  })

  /** Takes what is wrong with each field, in their order on the page; an empty text is nothing. */
  function passes(errors: Partial<Record<keyof Fields, string>>) {
    const first = Object.entries(errors).find(([, error]) => error)
    wrong.value = first?.[0]
    if (!first) return true
    toast(first[1]!)
    void showMark()
    return false
  }

  /** In a long form it may stand anywhere. */
  async function showMark() {
    await nextTick()
    frame.value?.querySelector('[aria-invalid=true], .ui-wrong, .wrong')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }

  /** For the rows of a form. */
  const errorOf = (field: keyof Fields) => wrong.value === field ? '请检查' : undefined

  return { wrong, errorOf, passes }
}
