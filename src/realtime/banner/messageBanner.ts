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
const MOST_REMEMBERED = 200

/**
 * What lies over the pages now. `MessageBanner.vue` draws it;
 * a phone build may watch it and draw a view of the phone's own in its place.
 */
export const shownBanner = shallowRef<InAppBanner>()

/** When the banner of which message was shown, the oldest first. */
const shownAt = new Map<string, number>()

let inFront = false
let openChat: (chat: InAppBanner['chat'], known: InAppBanner['known']) => void = () => {}
let hides: ReturnType<typeof setTimeout> | undefined
let stopListening: (() => void)[] = []

/** A newer message takes the place of the one on screen. */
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

/** Some messages arrive in more than one way; each is shown once. */
function wasShown(key: string) {
  const now = performance.now()
  for (const [known, at] of shownAt) {
    if (now - at <= REMEMBERED_FOR && shownAt.size <= MOST_REMEMBERED) break
    shownAt.delete(known)
  }
  return shownAt.has(key)
}

/**
 * In the group's chat all of its messages are in sight. Its settings, members and requests name it in their address,
 * too: there people see what happens, or have just done it themselves, and need no notice of it.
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

/** Tells about new messages of others while the app is in front, whatever page is open. */
export const inAppMessageBanner = {
  /** `open` is given the chat whose banner was tapped. */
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
