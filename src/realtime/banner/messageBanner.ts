import { shallowRef } from 'vue'
import type { MessageFrame } from '@/api/frames'
import { chatOfMessage } from '@/domain/messages/chatOfMessage'
import { readContent } from '@/domain/messages/content'
import { onGone } from '@/domain/messages/onGone'
import { isOwnMessage } from '@/domain/messages/sender'
import { onAppEvent } from '@/platform/events'
import { topPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { buildInAppMessageBanner, getMessageKey } from './buildBanner'
import type { InAppBanner } from './buildBanner'
import { rememberFaces } from './groupFaces'

const STAYS = 4000
const REMEMBERED_FOR = 60_000
const MAX_REMEMBERED = 200

/** The visible banner. `MessageBanner.vue` draws it, and a phone build may show a native view instead. */
export const shownBanner = shallowRef<InAppBanner>()

/** By message key: when its banner was shown, the oldest first. */
const shownAt = new Map<string, number>()

let inFront = false
let openChat: (chat: InAppBanner['chat'], known: InAppBanner['known']) => void = () => {}
let hides: ReturnType<typeof setTimeout> | undefined
let stopListening: (() => void)[] = []

/** Replaces the current banner. */
function show(banner: InAppBanner) {
  clearTimeout(hides)
  hides = setTimeout(hideBanner, STAYS)
  shownBanner.value = banner
}

export function hideBanner() {
  clearTimeout(hides)
  shownBanner.value = undefined
}

export function openBanner({ chat, known }: InAppBanner) {
  hideBanner()
  openChat(chat, known)
}

/** Some messages arrive in several ways. Each is shown once. */
function wasShown(key: string) {
  const now = performance.now()
  for (const [known, at] of shownAt) {
    if (now - at <= REMEMBERED_FOR && shownAt.size <= MAX_REMEMBERED) break
    shownAt.delete(known)
  }
  return shownAt.has(key)
}

/**
 * Whether the page shows the message already. A group's chat shows all of its messages. The pages of its settings, members and
 * requests show the results of notices, which the user may have caused there.
 */
function isInSight({ chat, known }: InAppBanner, isNotice: boolean) {
  const page = topPage()
  if (chat?.kind !== 'group' || !page || (page.path !== '/pages/chat/customer_list/chat' && !isNotice)) return false
  const { groupId, groupNumber } = page.query
  return groupId ? groupId === String(chat.group_id) : Boolean(groupNumber) && groupNumber === known.groupNumber
}

function receive(message: MessageFrame) {
  const { uid } = useAppStore()
  const chat = chatOfMessage(message, uid)
  const { kind } = readContent(message)
  if (kind === 'withdrawn' || !inFront || wasShown(getMessageKey(message, chat)) || (chat && isOwnMessage(message, chat, uid))) return
  const banner = buildInAppMessageBanner(message, uid)
  if (isInSight(banner, kind === 'notice')) return
  shownAt.set(banner.key, performance.now())
  show(banner)
}

const hideGone = (ids: readonly string[]) => { if (shownBanner.value && ids.includes(shownBanner.value.id)) hideBanner() }

/** Shows a banner for new messages of other users, on every page, while the app is in the foreground. */
export const inAppMessageBanner = {
  /** `open` runs with the chat of a tapped banner. */
  start(open: typeof openChat) {
    openChat = open
    if (!stopListening.length) stopListening = [onAppEvent('chat', receive), onAppEvent('back_chat', receive), onAppEvent('chat_list', rememberFaces), onGone(hideGone)]
  },

  stop() {
    for (const stop of stopListening) stop()
    stopListening = []
    inFront = false
    shownAt.clear()
    hideBanner()
  },

  onAppShow() { inFront = true },

  onAppHide() {
    inFront = false
    hideBanner()
  },
}
