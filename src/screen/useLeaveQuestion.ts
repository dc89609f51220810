import { computed } from 'vue'
import type { Ref } from 'vue'
import { showActionSheet, showModal } from '@/platform/feedback'
import { finishTyping } from '@/platform/keyboard'
import { isClosingWithPage, onLeaveAttempt } from '@/platform/pages'
import { useClosePage } from './useClosePage'

const SAVE_FAILED_TEXT = '草稿没有保存，可能是手机的存储空间满了。请清理空间后再试，或者先把内容复制到别处。'

interface Form {
  /** For a form in a sheet: whether it is open. */
  open?: Ref<boolean>
  /** Meanwhile a page can be left without a question, and a sheet stays open. */
  isBeingSent: () => boolean
  hasUnsavedInput: () => boolean
  /** Returns whether the draft will survive a restart. */
  saveDraft: () => boolean
  removeDraft: () => void
}

/**
 * Asks users who leave a form whether to save their input. For a form in a sheet, returns what the sheet binds instead
 * of `open`: setting it to false asks first.
 */
export function useLeaveQuestion({ open, isBeingSent, hasUnsavedInput, saveDraft, removeDraft }: Form) {
  const closePage = useClosePage()
  /** Prevents a second question when the user presses Back again. The first one may be hidden behind another dialog. */
  let isAsking = false

  async function ask(leave: () => unknown) {
    if (isAsking) return
    isAsking = true
    const choice = await showActionSheet(['保存草稿并退出', '不保存，直接退出']).finally(() => {
      isAsking = false
    })
    if (choice === undefined) return
    if (choice === 1) removeDraft()
    else if (!saveDraft()) return showModal({ content: SAVE_FAILED_TEXT, showCancel: false })
    leave()
  }

  /** Returns whether the user may leave at once. Otherwise `leave` runs after their choice. */
  function mayLeave(leave: () => unknown) {
    finishTyping()
    if (!hasUnsavedInput()) return true
    void ask(leave)
    return false
  }

  if (!open) onLeaveAttempt(() => isBeingSent() || mayLeave(closePage))

  return computed({
    get: () => open?.value === true,
    set(isOpen) {
      const update = () => {
        open!.value = isOpen
      }
      if (isOpen || isClosingWithPage() || (!isBeingSent() && mayLeave(update))) update()
    },
  })
}
