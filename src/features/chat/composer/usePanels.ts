import { computed, onScopeDispose, ref, watch } from 'vue'
import { getWindowInfo } from '@/platform/device'
import { useKeyboard } from '@/platform/keyboard'

export type PanelName = 'emoji' | 'more'

/** Milliseconds that the slowest phone needs to open or close its keyboard. */
const KEYBOARD_TIMEOUT = 500

/** Last known height of the keyboard, in pixels. */
const lastKeyboardHeight = ref(0)

/**
 * The space below the text field, which holds either the phone's keyboard or a panel. While one replaces the other,
 * both share the space, so that the field doesn't move.
 */
export function usePanels(getField: () => HTMLElement | null) {
  // On Android the keyboard makes the window lower, on an iPhone it covers the page. `height` is its whole height,
  // `coveredHeight` only the part that covers the page.
  const keyboard = useKeyboard()

  /**
   * In pixels. A panel is as high as the keyboard. Until that height is known, it is estimated from the window's width.
   * In landscape, half of the screen stays free.
   */
  function getPanelHeight() {
    const { windowWidth, windowHeight } = getWindowInfo()
    const lostWindowHeight = keyboard.height.value - keyboard.coveredHeight.value
    return Math.min(lastKeyboardHeight.value || 0.72 * windowWidth, (windowHeight + lostWindowHeight) / 2)
  }

  /** The panel that the user has opened. */
  const openedPanel = ref<PanelName>()
  /** The rendered panel. It stays until the keyboard has covered it. */
  const renderedPanel = ref<PanelName>()
  /** The keyboard is opening or closing, while a panel takes its place or makes room for it. */
  const isSwitching = ref(false)
  let switchTimer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(switchTimer))

  function startSwitch() {
    isSwitching.value = true
    clearTimeout(switchTimer)
    switchTimer = setTimeout(endSwitch, KEYBOARD_TIMEOUT)
  }

  function endSwitch() {
    clearTimeout(switchTimer)
    isSwitching.value = false
    renderedPanel.value = openedPanel.value
  }

  watch(keyboard.height, height => {
    if (height) lastKeyboardHeight.value = height
    const hasKeyboardSettled = openedPanel.value ? !height : height
    if (isSwitching.value && hasKeyboardSettled) endSwitch()
  })

  /** As a CSS length. While the keyboard opens or closes, the height that it shares with the panel counts once. */
  const spaceHeight = computed(() => {
    const keyboardHeight = isSwitching.value ? keyboard.height.value : 0
    const panelSpace = renderedPanel.value ? `${getPanelHeight() - keyboardHeight}px` : '0px'
    return `max(var(--safe-bottom), ${keyboard.coveredHeight.value}px, ${panelSpace})`
  })

  function openPanel(name: PanelName) {
    if (keyboard.isVirtual) getField()?.blur()
    openedPanel.value = renderedPanel.value = name
    startSwitch()
  }

  function closePanel() {
    openedPanel.value = undefined
    endSwitch()
  }

  function replacePanelWithKeyboard() {
    if (!openedPanel.value) return
    if (!keyboard.isVirtual) return closePanel()
    getField()?.blur() // the tap or the caller then focuses it again: only a new focus opens the keyboard reliably
    openedPanel.value = undefined
    startSwitch()
  }

  /** Whether the on-screen keyboard is open. Hardware keyboards can't be detected. */
  const isKeyboardOpen = computed(() => keyboard.isVirtual && keyboard.height.value > 0)

  /** The keyboard was opened by this field, not by another one on the page. */
  const isOwnKeyboard = ref(false)
  function updateKeyboardOwner() {
    isOwnKeyboard.value = isKeyboardOpen.value && getField()?.matches(':focus') === true
  }
  watch(isKeyboardOpen, updateKeyboardOwner)

  /** A panel or this field's keyboard is open. */
  const isOpen = computed(() => renderedPanel.value !== undefined || isOwnKeyboard.value)

  return {
    openedPanel,
    renderedPanel,
    spaceHeight,
    isKeyboardOpen,
    isOpen,
    updateKeyboardOwner,
    openPanel,
    closePanel,
    replacePanelWithKeyboard,
  }
}
