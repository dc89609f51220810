import { computed, onScopeDispose, ref, watch } from 'vue'
import { getWindowInfo } from '@/platform/device'
import { useKeyboard } from '@/platform/keyboard'

export type PanelName = 'emoji' | 'more'

/** Milliseconds that the slowest phone needs to open or close its keyboard. */
const CHANGEOVER = 500

/** Pixels. The last known height of the keyboard. */
const lastKeyboardHeight = ref(0)

/**
 * The space below the text field, shared by the keyboard and the panels. During a change, the panel's height shrinks by
 * the keyboard's current height, so that the field doesn't move.
 */
export function usePanels(field: () => HTMLElement | null) {
  const keyboard = useKeyboard()

  /**
   * Pixels. A panel is as high as the keyboard. Until that height is known, it depends on the window's width. In
   * landscape, half of the screen stays free.
   */
  function panelHeight() {
    const { windowWidth, windowHeight } = getWindowInfo()
    const keyboardOverlap = keyboard.height.value - keyboard.covers.value
    return Math.min(lastKeyboardHeight.value || 0.72 * windowWidth, (windowHeight + keyboardOverlap) / 2)
  }

  /** The panel that the user has chosen. */
  const panel = ref<PanelName>()
  /** The visible panel. It stays until the keyboard has covered it. */
  const shown = ref<PanelName>()
  const changing = ref(false)
  let changeTimer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(changeTimer))

  function startChange() {
    changing.value = true
    clearTimeout(changeTimer)
    changeTimer = setTimeout(endChange, CHANGEOVER)
  }

  function endChange() {
    clearTimeout(changeTimer)
    changing.value = false
    shown.value = panel.value
  }

  watch(keyboard.height, (height) => {
    if (height) lastKeyboardHeight.value = height
    const isDone = panel.value ? !height : height
    if (changing.value && isDone) endChange()
  })

  const spaceHeight = computed(() => {
    const keyboardHeight = changing.value ? keyboard.height.value : 0
    const panelSpace = shown.value ? `${panelHeight() - keyboardHeight}px` : '0px'
    return `max(var(--safe-bottom), ${keyboard.covers.value}px, ${panelSpace})`
  })

  function open(name: PanelName) {
    if (keyboard.isPhone) field()?.blur()
    panel.value = shown.value = name
    startChange()
  }

  function close() {
    panel.value = undefined
    endChange()
  }

  function makeWayForKeyboard() {
    if (!panel.value) return
    if (!keyboard.isPhone) return close()
    field()?.blur() // only a new focus is sure to open the keyboard
    panel.value = undefined
    startChange()
  }

  /** Whether the on-screen keyboard is open. Hardware keyboards can't be detected. */
  const isTyping = computed(() => keyboard.isPhone && keyboard.height.value > 0)

  /** The keyboard was opened by this field, not by another one on the page. */
  const isOwnKeyboard = ref(false)
  function claimKeyboard() { isOwnKeyboard.value = isTyping.value && field()?.matches(':focus') === true }
  watch(isTyping, claimKeyboard)

  const isOpen = computed(() => shown.value !== undefined || isOwnKeyboard.value)

  return { panel, shown, spaceHeight, isTyping, isOpen, claimKeyboard, open, close, makeWayForKeyboard }
}
