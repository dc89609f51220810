import { HttpClient } from '@/session/request'
import type { Id, Paging } from './parameters'

export const getMixedList = (query: Paging) => HttpClient.get('mixed/list', query, { noAuth: true })
export const getRecommendlist = (query: Paging) => HttpClient.get('product/spu/hot/recommend', query, { noAuth: true })
export const getThirdProductslist = (query: { cate_pid: Id }) => HttpClient.get('product/spu/lst', query, { noAuth: true })
