import type { Chat } from '@/domain/messages/chat'
import { buildChatUrl, showsChat } from '@/domain/messages/openChat'
import type { ChatDetails } from '@/domain/messages/openChat'
import { closeLayersOf, closePage, navigation, pages, topPage } from '@/platform/pages'
import { claimPushNotification, getPushDestination, normalizePushPayload } from '@/realtime/push/payload'
import { checkLogin, toLogin } from '@/session/loginState'
import { openLinkedPage } from './linkedPage'
import { guardProfileCompletionNavigation } from './profileGate'

const CHAT_LIST = '/pages/chatlist/indexNew'

/**
 * Opens the chat of a tapped banner or notification. Opens the list of chats if the message names no chat, or if the
 * chat can't be opened. Visitors sign in first, and users with an incomplete profile complete it first. If the chat is
 * open below other pages, it moves above them, so that Back doesn't show it twice.
 */
export function openChatOrList(chat?: Chat, chatDetails?: ChatDetails) {
  const target = chat ? buildChatUrl(chat, chatDetails) : CHAT_LIST
  if (!checkLogin()) return toLogin(target)
  if (guardProfileCompletionNavigation(target)) return
  const openRooms = chat ? pages.value.filter(page => showsChat(page, chat)) : []
  const top = topPage()
  if (top && openRooms.includes(top)) return closeLayersOf(top)
  for (const room of openRooms) closePage(room)
  openLinkedPage(target)
    .catch(error => {
      console.warn('[ChatNavigation] 跳转聊天页失败，回退到聊天列表', error)
      return navigation.switchTab(CHAT_LIST)
    })
    .catch(console.warn)
}

/**
 * Opens the chat of a tapped notification. `payload` may have any form in which phones deliver it. Returns whether it
 * was about a chat. Phones may report the same tap twice. It then opens the chat once.
 */
export function openChatOfNotification(payload: unknown) {
  const notification = normalizePushPayload(payload)
  if (!notification) return false
  if (claimPushNotification(notification)) openChatOrList(getPushDestination(notification))
  return true
}
