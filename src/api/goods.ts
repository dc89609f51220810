import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Fields, Id } from './parameters'

export const getCategoryList = () => HttpClient.get('product/category/lst', {}, { noAuth: true })
export const getProductslist = (query: Fields) => HttpClient.get('product/spu/lst', query, { noAuth: true })
export const getProductDetail = (productId: Id) => HttpClient.get(path`product/detail/${productId}`, {}, { noAuth: true })
export const getPresellProductDetail = (presellId: Id) => HttpClient.get(path`product/presell/detail/${presellId}`, {}, { noAuth: true })
