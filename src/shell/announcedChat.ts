import { getGroupDetail } from '@/api/groups'
import { navigation } from '@/platform/pages'
import type { ChatBannerTarget } from '@/realtime/banner/bannerTarget'
import { claimPushNotification, getPushDestination, normalizePushPayload } from '@/realtime/push/payload'
import { checkLogin, toLogin } from '@/session/loginState'
import { buildGroupChatUrl, buildNotifiedChatUrl, buildPrivateChatUrl } from './chatAddress'
import type { GroupTarget } from './chatAddress'
import { openLinkedPage } from './linkedPage'
import { guardProfileCompletionNavigation } from './profileGate'

const CHAT_LIST = '/pages/chatlist/indexNew'

/** For a tap on the banner of a new message. */
export async function openBannerTarget(target: ChatBannerTarget) {
  if (target.type === 'chat.group') openOrList(buildGroupChatUrl(target, await askForGroup(target)))
  else openOrList(buildPrivateChatUrl(target))
}

/** The tapped person doesn't wait long for names that the chat room loads anyway. */
async function askForGroup({ group_id, group_number }: GroupTarget) {
  if (!group_id && !group_number) return undefined
  const patience = new Promise<undefined>(resolve => setTimeout(resolve, 500))
  try {
    return (await Promise.race([getGroupDetail(group_id > 0 ? { group_id } : { group_number }), patience]))?.data ?? undefined
  } catch (error) {
    console.warn('[ChatBanner] 获取群详情失败，使用横幅参数直接跳转', error)
    return undefined
  }
}

/**
 * For a tapped notification, in whatever form the phone hands it over. Answers whether it was about a chat.
 * The same tap can arrive twice, and is followed once.
 */
export function openNotification(payload: unknown) {
  const notification = normalizePushPayload(payload)
  if (!notification) return false
  if (claimPushNotification(notification)) openOrList(buildNotifiedChatUrl(getPushDestination(notification)!))
  return true
}

/** Without an address, or when the chat room doesn't open, the list of chats has to do. */
function openOrList(url: string) {
  const target = url || CHAT_LIST
  if (!checkLogin()) return toLogin(target)
  if (guardProfileCompletionNavigation(target)) return
  openLinkedPage(target).catch((error) => {
    console.warn('[ChatNavigation] 跳转聊天页失败，回退到聊天列表', error)
    return navigation.switchTab(CHAT_LIST)
  }).catch(console.warn)
}
