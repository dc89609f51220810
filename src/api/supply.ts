import { HttpClient } from '@/session/request'
import type { Fields } from './parameters'

// Cards that know their revisions

export const publishGroupSupplyV2 = (card: Fields) => HttpClient.post('chat/group/supply/v2/publish', card)
export const editGroupSupplyV2 = (card: Fields) => HttpClient.post('chat/group/supply/v2/edit', card)
export const closeGroupSupplyV2 = (card: Fields) => HttpClient.post('chat/group/supply/v2/close', card)
export const contactGroupSupplyV2 = (card: Fields) => HttpClient.post('chat/group/supply/v2/contact', card)
export const forwardGroupSupplyV2Batch = (forward: Fields) => HttpClient.post('chat/group/supply/v2/forward/batch', forward)
export const forwardGroupSupplyV2BatchModified = (forward: Fields) => HttpClient.post('chat/group/supply/v2/forward/batch/modified', forward)
export const createGroupSupplyV2Quote = (quote: Fields) => HttpClient.post('chat/group/supply/v2/quote/create', quote)
export const getGroupSupplyV2List = (query: Fields) => HttpClient.get('chat/group/supply/v2/list', query)
export const getGroupSupplyV2EntryDetail = (query: Fields) => HttpClient.get('chat/group/supply/v2/entry/detail', query)
export const getGroupSupplyV2QuoteList = (query: Fields) => HttpClient.get('chat/group/supply/v2/quote/list', query)
export const getUserSupplyV2ManagementList = (query: Fields) => HttpClient.get('chat/group/supply/v2/user/management/list', query)
export const editUserSupplyV2EntriesBatch = (edit: Fields) => HttpClient.post('chat/group/supply/v2/manage/edit/batch', edit)
export const closeUserSupplyV2EntriesBatch = (entries: Fields) => HttpClient.post('chat/group/supply/v2/manage/close/batch', entries)

// Older cards, without revisions

export const getGroupSupplyCategories = () => HttpClient.get('chat/group/supply/categories')
export const createGroupSupplyCustomCategory = (category: Fields) => HttpClient.post('chat/group/supply/category/custom/create', category)
export const publishGroupSupply = (card: Fields) => HttpClient.post('chat/group/supply/publish', card)
export const getGroupSupplyDetail = (query: Fields) => HttpClient.get('chat/group/supply/detail', query)
export const createGroupSupplyQuote = (quote: Fields) => HttpClient.post('chat/group/supply/quote/create', quote)
export const getGroupSupplyQuoteList = (query: Fields = {}) => HttpClient.get('chat/group/supply/quote/list', { limit: 20, ...query })
export const getGroupSupplyQuoteUserList = (query: Fields) => HttpClient.get('chat/group/supply/quote/user_list', query)
export const getGroupSupplyStats = (query: Fields) => HttpClient.get('chat/group/supply/stats', query)
