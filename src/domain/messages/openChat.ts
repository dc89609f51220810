import { buildUrl, navigation } from '@/platform/pages'
import type { Page, QueryOf } from '@/platform/pages'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { isSameChat } from './chat'
import type { Chat } from './chat'

type ChatQuery = QueryOf<'/pages/chat/customer_list/chat'>

/**
 * Optional details for the room: the group's name, which is shown at once; the page that the user came from; the
 * product, listing or order that the chat is about.
 */
export type ChatDetails = { [Name in keyof ChatQuery]: ChatQuery[Name] | null }

function getChatQuery(chat: Chat): ChatQuery {
  switch (chat.kind) {
    case 'group':
      return { isGroup: 1, groupId: chat.group_id || undefined }
    case 'private':
      return { uuid: chat.uuid }
    case 'service':
      return { mer_id: chat.mer_id }
    case 'customer':
      return { userId: chat.uid, mer_id: chat.mer_id }
  }
}

const toInteger = (text?: string) => Math.max(0, Number.parseInt(text ?? '', 10) || 0)

/** The chat of a room's query; without ids, the company's customer service. */
export function getChatFromQuery({
  isGroup,
  groupId,
  userId,
  uuid,
  mer_id,
}: Readonly<Record<string, string | undefined>>): Chat {
  if (isGroup === '1') return { kind: 'group', group_id: toInteger(groupId) }
  if (userId && Number(userId) !== 0) return { kind: 'customer', uid: userId, mer_id: mer_id || 0 }
  return toInteger(uuid) ? { kind: 'private', uuid: toInteger(uuid) } : { kind: 'service', mer_id: mer_id || 0 }
}

export const showsChat = ({ path, query }: Page, chat: Chat) =>
  path === '/pages/chat/customer_list/chat' && isSameChat(getChatFromQuery(query), chat)

export function buildChatUrl(chat: Chat, details: ChatDetails = {}) {
  // `buildUrl` only leaves out undefined values.
  const filledDetails = Object.entries(details).filter(([, value]) => value !== '' && value !== null)
  return buildUrl('/pages/chat/customer_list/chat', { ...getChatQuery(chat), ...Object.fromEntries(filledDetails) })
}

/**
 * Opens a conversation; `replace` replaces the current page. If that fails, opens the list of conversations. Visitors
 * sign in first.
 */
export function openChat(chat: Chat, details?: ChatDetails, { replace = false } = {}) {
  const url = buildChatUrl(chat, details)
  if (!useAppStore().isLogin) return toLogin(url)
  return (replace ? navigation.redirect(url) : navigation.push(url)).catch(error => {
    console.warn('[chat] the conversation could not be opened', error)
    return navigation.switchTab('/pages/chatlist/indexNew')
  })
}
