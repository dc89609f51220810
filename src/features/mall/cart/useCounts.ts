import { reactive } from 'vue'
import { changeCartLine } from '@/api/cart'
import type { CartLine } from '@/api/cart'
import { onPageHide } from '@/platform/pages'
import { showError } from '@/screen/showError'

const SAVE_DELAY = 400

/** Shows changed quantities at once and saves them when the user pauses. Refused changes are reverted. */
export function useCounts(reload: () => Promise<void>) {
  const unsaved = reactive(new Map<number, number>())
  let saveTimer: ReturnType<typeof setTimeout> | undefined
  let saving: Promise<boolean> | undefined

  const countOf = ({ cart_id, cart_num }: CartLine) => unsaved.get(cart_id) ?? cart_num

  function setCount({ cart_id }: CartLine, count: number) {
    unsaved.set(cart_id, count)
    clearTimeout(saveTimer)
    saveTimer = setTimeout(save, SAVE_DELAY)
  }

  /** Resolves to whether the server has all shown quantities. */
  function save(): Promise<boolean> {
    clearTimeout(saveTimer)
    if (!unsaved.size && !saving) return Promise.resolve(true)
    saving ??= send().finally(() => { saving = undefined })
    return saving
  }

  async function send() {
    const sent = new Map<number, number>()
    let allSaved = true
    for (;;) {
      const next = [...unsaved].find(([id, count]) => sent.get(id) !== count)
      if (!next) break
      const [id, count] = next
      sent.set(id, count)
      try {
        await changeCartLine(id, { cart_num: count })
      } catch (error) {
        allSaved = false
        await showError(error, '数量修改失败，请重试')
      }
    }
    await reload()
    for (const [id, count] of sent) if (unsaved.get(id) === count) unsaved.delete(id)
    return allSaved && !unsaved.size
  }

  onPageHide(save)
  return { countOf, setCount, save }
}
