import { computed, onScopeDispose, ref, watch } from 'vue'
import { getWindowInfo } from '@/platform/device'
import { useKeyboard } from '@/platform/keyboard'

export type PanelName = 'emoji' | 'more'

/** In ms: what the slowest phone takes to bring its keyboard or to put it away. */
const CHANGEOVER = 500

/** A panel is as high as the keyboard was when it was last seen, in px; before that a part of the page's width. */
const seenHeight = ref(0)
const panelHeight = () => seenHeight.value || 0.72 * getWindowInfo().windowWidth

/** In widths of the page: where less is left above panel or keyboard, the messages need it. */
const CRAMPED = 1.2

/**
 * The room below the field, where keyboard and panels take turns. While they change places, the panel leaves the
 * keyboard as much of its height as that still has or has already, so that the field doesn't move.
 */
export function usePanels(field: () => HTMLElement | null) {
  const keyboard = useKeyboard()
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

  const isCramped = computed(() => {
    const { windowWidth, windowHeight } = getWindowInfo()
    const taken = shown.value ? panelHeight() : keyboard.covers.value
    return Boolean(shown.value || isTyping.value) && windowHeight - taken < CRAMPED * windowWidth
  })

  return { panel, shown, room, isTyping, isCramped, open, close, makeWayForKeyboard }
}
