import { computed, onScopeDispose, ref, watch } from 'vue'
import { getWindowInfo } from '@/platform/device'
import { useKeyboard } from '@/platform/keyboard'

export type PanelName = 'emoji' | 'more'

/** In ms: what the slowest phone takes to bring its keyboard or to put it away. */
const CHANGEOVER = 500

/** In px: how high the keyboard was when it was last seen. */
const seenHeight = ref(0)

/**
 * The room below the field, where keyboard and panels take turns. While they change places, the panel leaves the
 * keyboard as much of its height as that still has or has already, so that the field doesn't move.
 */
export function usePanels(field: () => HTMLElement | null) {
  const keyboard = useKeyboard()

  /** A panel is as high as the keyboard; before that was seen, a part of the page's width. On its side, a phone keeps half of its screen for the rest. */
  function panelHeight() {
    const { windowWidth, windowHeight } = getWindowInfo()
    const taken = keyboard.height.value - keyboard.covers.value
    return Math.min(seenHeight.value || 0.72 * windowWidth, (windowHeight + taken) / 2)
  }

  /** What the person chose. */
  const panel = ref<PanelName>()
  /** What is there to see: a panel stays until the keyboard has taken its place. */
  const shown = ref<PanelName>()
  const changing = ref(false)
  let patience: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(patience))

  function startChange() {
    changing.value = true
    clearTimeout(patience)
    patience = setTimeout(endChange, CHANGEOVER)
  }

  function endChange() {
    clearTimeout(patience)
    changing.value = false
    shown.value = panel.value
  }

  watch(keyboard.height, (height) => {
    if (height) seenHeight.value = height
    const arrived = panel.value ? !height : height
    if (changing.value && arrived) endChange()
  })

  const room = computed(() => {
    const left = changing.value ? keyboard.height.value : 0
    const forPanel = shown.value ? `${panelHeight() - left}px` : '0px'
    return `max(var(--safe-bottom), ${keyboard.covers.value}px, ${forPanel})`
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

  /** The person goes on to type. */
  function makeWayForKeyboard() {
    if (!panel.value) return
    if (!keyboard.isPhone) return close()
    field()?.blur() // only a new focus brings the keyboard for certain
    panel.value = undefined
    startChange()
  }

  /** The phone's own keyboard is there. One with real keys isn't seen. */
  const isTyping = computed(() => keyboard.isPhone && keyboard.height.value > 0)

  /** The keyboard has come for this field, and not for a search elsewhere on the page. */
  const isOwnKeyboard = ref(false)
  function claimKeyboard() { isOwnKeyboard.value = isTyping.value && field()?.matches(':focus') === true }
  watch(isTyping, claimKeyboard)

  const isOpen = computed(() => shown.value !== undefined || isOwnKeyboard.value)

  return { panel, shown, room, isTyping, isOpen, claimKeyboard, open, close, makeWayForKeyboard }
}
