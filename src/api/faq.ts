import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id, Paging } from './parameters'

export const getFaqCategories = () => HttpClient.get('faq/categories', {}, { noAuth: true })

export const getFaqList = (query: Paging & { category_id?: Id, keyword?: string } = {}) =>
  HttpClient.get('faq/list', query, { noAuth: true })

export const getFaqDetail = (questionId: Id) => HttpClient.get(path`faq/detail/${questionId}`, {}, { noAuth: true })
