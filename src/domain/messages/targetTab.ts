import { storage } from '@/platform/storage'

export const CHAT_SESSION_TABS = { all: '全部', group: '群聊', private: '私聊', merchant: '商户' }
export type ChatSessionTab = keyof typeof CHAT_SESSION_TABS

const CHAT_LIST_TARGET_TAB_STORAGE_KEY = 'chat_list_target_session_tab'

/** Stores the filter that the messages tab applies when it opens next. */
export const setChatListTargetTab = (tab: ChatSessionTab) => storage.set(CHAT_LIST_TARGET_TAB_STORAGE_KEY, tab)

export const clearChatListTargetTab = () => storage.remove(CHAT_LIST_TARGET_TAB_STORAGE_KEY)

/** Returns the stored filter once. */
export function consumeChatListTargetTab() {
  const tab = storage.getText(CHAT_LIST_TARGET_TAB_STORAGE_KEY)
  clearChatListTargetTab()
  return Object.hasOwn(CHAT_SESSION_TABS, tab) ? (tab as ChatSessionTab) : undefined
}
