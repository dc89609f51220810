import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Fields, Id, Paging } from './parameters'

// Conversations

/** The conversations with the latest messages first. `count` counts all of them. */
export const serviceList = (query: Paging) => HttpClient.get<{ list: Fields[], count: number }>('service/lst', query)

export interface ConversationDirectory {
  /** Conversations, groups or contacts, with the fields of each. */
  list: object[]
  count: number
}

/** Where something can be sent to: the latest conversations, all groups, or all contacts. */
export const getConversationDirectory = (query: Paging & { tab: 'recent' | 'group' | 'contact', keyword: string }) =>
  HttpClient.get<ConversationDirectory>('chat/conversation/list', query)

/** Takes a group (its id, with `chat_type` 3) or a private chat (its `service_user_id`) off the list. */
export const delService = (conversationId: Id, query: { chat_type?: 3 } = {}) =>
  HttpClient.get(path`service/del_service/${conversationId}`, query)

// Private chats, and customers' chats with a merchant (0: between two people)

export const getChatRecord = (merchantId: Id, query: Paging & { uuid?: Id }) =>
  HttpClient.get(path`service/historyV2/${merchantId}`, query)

export const getUserDetail = (userId: Id) => HttpClient.get(path`service/user_info/${userId}`)
export const createPrivateSupplyInquiry = (inquiry: Fields) => HttpClient.post('service/supply/inquiry/create', inquiry)

/** Resolves when the merchant has somebody who answers customers. */
export const hasServiceApi = (merchantId: Id) => HttpClient.get(path`service/has_service/${merchantId}`)

// A merchant's own side of its customers' chats

export const getMerHistory = (userId: Id, merchantId: Id, query: Paging & { last_id?: Id }) =>
  HttpClient.get(path`service/mer_history/${merchantId}`, { uid: userId, ...query })

export interface StaffAccount {
  service_id: Id
  account: string
  merchant: { mer_avatar: string, mer_name: string }
}

/** The stores that the signed-in person answers customers for. */
export const getStoreList = () => HttpClient.get<StaffAccount[]>('service/account/lst')

/** Confirms a scanned login for one of these stores. */
export const serviceLogin = (loginKey: string, account: { service_id: Id }) =>
  HttpClient.post(path`service/login/${loginKey}`, account)

export interface CustomerRecord {
  user: { uid: Id, nickname: string, avatar: string, phone?: string, is_promoter?: 0 | 1 | boolean }
  /** What the merchant's people call the customer. */
  mark: string
}

export const getCustomer = (customer: { uid: Id, mer_id: Id }) => HttpClient.get<CustomerRecord>('service/customer/info', customer)
export const saveCustomerMark = (mark: { uid: Id, mer_id: Id, mark: string }) => HttpClient.post('service/customer/mark', mark)

// Quick replies

export const getQuickReplyList = (query: Fields = {}) => HttpClient.get('chat/quick-reply/list', query)
export const getUserQuickReplyList = (query: Fields = {}) => HttpClient.get('chat/quick-reply/user/list', query)
export const createQuickReply = (reply: Fields) => HttpClient.post('chat/quick-reply/create', reply)
export const updateQuickReply = (replyId: Id, reply: Fields) => HttpClient.post(path`chat/quick-reply/update/${replyId}`, reply)
export const deleteQuickReply = (replyId: Id) => HttpClient.delete(path`chat/quick-reply/delete/${replyId}`)
