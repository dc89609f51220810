import { readAppLink } from '@/domain/appLink'
import { readClipboard } from '@/platform/clipboard'
import { takeLaunchArguments } from '@/platform/lifecycle'
import { navigation } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { hasAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { openLinkedPage } from './linkedPage'
import { openChatOfNotification } from './openChatOrList'
import { guardProfileCompletionNavigation } from './profileGate'

/**
 * Opens a link with the app's own scheme. It can only open pages. `guardProfileCompletionNavigation` returns true if
 * the user must complete their profile first, and then opens the page afterwards.
 */
export function openAppLink(link: string) {
  try {
    const url = readAppLink(link)
    if (url && !guardProfileCompletionNavigation(url)) openLinkedPage(url).catch(console.warn)
  } catch (error) {
    // `readAppLink` can't read links that name a tab page in another format: orvapp://x=pages/chatlist/indexNew
    console.warn('解析URL失败:', error)
    // Earlier app versions wrote quotation marks (%22) around values.
    const tab = link.replaceAll('%22', '').split('=')[1]
    if (tab && !guardProfileCompletionNavigation(`/${tab}`)) navigation.switchTab(`/${tab}`).catch(console.warn)
  }
}

/** Opens the link or the tapped notification that has started the app or brought it to the foreground. */
export function handleLaunchArguments() {
  const launch = takeLaunchArguments()
  if (!launch) return
  // A link or a notification opened the app. Part of the public interface: nothing in this app reads it.
  storage.set('appshare', 1)
  if (!openChatOfNotification(launch) && typeof launch === 'string') openAppLink(launch)
}

/**
 * Looks for a share command in the clipboard: a text with which a friend recommends a product. `PARSE_PWD` stores it,
 * and `SharedGoods.vue` then shows the product.
 */
export async function readShareCommand() {
  if (useRemoteConfig('copy_command_status').copy_command_status !== 1 || !hasAppPrivacyConsent()) return
  const text = await readClipboard()
  if (/^\/@[1-9].*\*\//.test(text)) useAppStore().PARSE_PWD(text) // such as "/@1 … */"
}
