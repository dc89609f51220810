import type { Id } from '@/api/parameters'
import { buildUrl, navigation } from '@/platform/pages'
import type { QueryOf } from '@/platform/pages'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { getChatSourceQuery } from './privateChatSource'
import type { PrivateChatSource } from './privateChatSource'

type ChatQuery = QueryOf<'/pages/chat/customer_list/chat'>

/** Whom to talk with. What is known of a group already stands above the messages at once. */
export type ChatTarget =
  | { kind: 'group', groupId?: Id, groupNumber?: string, groupName?: string, groupRemark?: string, memberCount?: number | null }
  | { kind: 'private', uuid: Id, source?: PrivateChatSource, service_user_id?: Id }
  /** A merchant's service; 0 is the company's own. */
  | { kind: 'service', mer_id: Id, service_user_id?: Id }
  /** A customer whom the person serves for a merchant. */
  | { kind: 'customer', userId: Id, mer_id: Id, service_user_id?: Id }

function queryOf(target: ChatTarget): ChatQuery {
  switch (target.kind) {
    case 'group': {
      const { groupId, groupNumber, groupName, groupRemark, memberCount } = target
      return {
        isGroup: 1,
        groupId: groupId || undefined,
        groupNumber: groupNumber || undefined,
        groupName: groupName || undefined,
        groupRemark: groupRemark || undefined,
        memberCount: memberCount || undefined,
      }
    }
    case 'private': {
      const { uuid, source, service_user_id } = target
      return { uuid, service_user_id: service_user_id || undefined, ...getChatSourceQuery(source) }
    }
    case 'service': return { mer_id: target.mer_id, service_user_id: target.service_user_id || undefined }
    case 'customer': return { userId: target.userId, mer_id: target.mer_id, service_user_id: target.service_user_id || undefined }
  }
}

/** `more` brings something along: the goods, the listing or the order that the chat is about. */
export const buildChatUrl = (target: ChatTarget, more: ChatQuery = {}) =>
  buildUrl('/pages/chat/customer_list/chat', { ...queryOf(target), ...more })

/** Opens a conversation; with `replace` in the place of the page in sight. Where it can't be opened, the list of all has to do. Visitors sign in first. */
export function openChat(target: ChatTarget, { more, replace = false }: { more?: ChatQuery, replace?: boolean } = {}) {
  const url = buildChatUrl(target, more)
  if (!useAppStore().isLogin) return toLogin(url)
  return (replace ? navigation.redirect(url) : navigation.push(url)).catch((error) => {
    console.warn('[chat] the conversation could not be opened', error)
    return navigation.switchTab('/pages/chatlist/indexNew')
  })
}
