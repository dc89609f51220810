import type { Component } from 'vue'
import IconChat from '~icons/ph/chat-circle-dots'
import IconChatOn from '~icons/ph/chat-circle-dots-fill'
import IconHome from '~icons/ph/house'
import IconHomeOn from '~icons/ph/house-fill'
import IconShop from '~icons/ph/storefront'
import IconShopOn from '~icons/ph/storefront-fill'
import IconUser from '~icons/ph/user'
import IconUserOn from '~icons/ph/user-fill'

interface TabItem {
  text: string
  /** An item without a page opens the publish sheet. */
  pagePath?: string
  icon?: Component
  selectedIcon?: Component
}

/** The items of the tab bar. */
export const tabItems: TabItem[] = [
  { text: '首页', pagePath: '/pages/index/newIndex', icon: IconHome, selectedIcon: IconHomeOn },
  { text: '商城', pagePath: '/pages/index/mallPage', icon: IconShop, selectedIcon: IconShopOn },
  { text: '发布' },
  { text: '消息', pagePath: '/pages/chatlist/indexNew', icon: IconChat, selectedIcon: IconChatOn },
  { text: '我的', pagePath: '/pages/user/index', icon: IconUser, selectedIcon: IconUserOn },
]
