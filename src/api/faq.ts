import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

export interface FaqCategoryRecord {
  id: Id
  /** Names the category in the page. */
  key: string
  name: string
}

export interface FaqRecord {
  id: Id
  category_id: Id
  category_name: string
  question: string
  /** In a list perhaps only its beginning. */
  answer: string
}

// Answers that stand in other places, or under other names, are understood too: `features/info/faq/replies.ts`.

export const getFaqCategories = () => HttpClient.getList<FaqCategoryRecord>('faq/categories', {}, { noAuth: true })

export const getFaqList = (query: Paging & { category_id?: Id, keyword?: string } = {}) =>
  HttpClient.get<List<FaqRecord>>('faq/list', query, { noAuth: true })

export const getFaqDetail = (questionId: Id) => HttpClient.get<FaqRecord>(path`faq/detail/${questionId}`, {}, { noAuth: true })
