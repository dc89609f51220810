import { onScopeDispose, reactive } from 'vue'
import { changeCartLine } from '@/api/cart'
import type { CartLine } from '@/api/cart'
import { onPageHide, usePage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { captureUser } from '@/platform/userSwitch'
import { invalidateIfLeft } from '@/screen/invalidatePage'
import { showError } from '@/screen/showError'

/** Milliseconds between the last change and saving it. */
const SAVE_DELAY = 400

/**
 * Changed quantities by `cart_id`. They outlive the page: a cart that opens before they are saved shows them, and saves
 * its own changes after them.
 */
const unsaved = reactive(new Map<number, number>())
let isSameUser = captureUser()
/** Reload the carts that are open. */
const reloads = new Set<() => Promise<void>>()
let saveTimer: ReturnType<typeof setTimeout> | undefined
let pendingSave: Promise<boolean> | undefined

/** Shows changed quantities at once and saves them when the user pauses. Refused changes are reverted. */
export function useCartQuantities(reload: () => Promise<void>) {
  const page = usePage()
  forgetPreviousUser()
  reloads.add(reload)
  onScopeDispose(() => reloads.delete(reload))

  const getCount = ({ cart_id, cart_num }: CartLine) => unsaved.get(cart_id) ?? cart_num

  function setCount({ cart_id }: CartLine, count: number) {
    unsaved.set(cart_id, count)
    clearTimeout(saveTimer)
    saveTimer = setTimeout(saveCounts, SAVE_DELAY, page)
  }

  onPageHide(() => saveCounts(page))
  return { getCount, setCount, saveCounts: () => saveCounts(page) }
}

/** Saves at once. Resolves to whether the server has all shown quantities. */
export function saveCounts(page: Page): Promise<boolean> {
  clearTimeout(saveTimer)
  forgetPreviousUser()
  if (!unsaved.size && !pendingSave) return Promise.resolve(true)
  pendingSave ??= invalidateIfLeft(sendChangedCounts, page).finally(() => {
    pendingSave = undefined
  })
  return pendingSave
}

/** Saves one quantity after the other, including those that the user changes meanwhile. */
async function sendChangedCounts() {
  let isAllSaved = true
  while (unsaved.size) {
    const sent = new Map<number, number>()
    const findNext = () => [...unsaved].find(([id, count]) => sent.get(id) !== count)
    for (let next = findNext(); next; next = findNext()) {
      const [id, count] = next
      sent.set(id, count)
      const isSaved = await sendCount(id, count)
      isAllSaved &&= isSaved
      forgetPreviousUser()
    }
    await Promise.all([...reloads].map(reload => reload()))
    // Refused changes are removed, too, so that the reloaded quantity shows again. Those that the user has made during
    // the reload stay, and are sent next.
    for (const [id, count] of sent) if (unsaved.get(id) === count) unsaved.delete(id)
  }
  return isAllSaved
}

/** Resolves to whether the quantity was saved. A failure is shown. */
async function sendCount(id: number, count: number) {
  try {
    await changeCartLine(id, { cart_num: count })
    return true
  } catch (error) {
    await showError(error, '数量修改失败，请重试')
    return false
  }
}

function forgetPreviousUser() {
  if (isSameUser()) return
  unsaved.clear()
  isSameUser = captureUser()
}
