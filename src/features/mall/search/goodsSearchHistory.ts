/*
 * Creates the history of goods searches, with a `maxCount` of 20.
 */
import { searchHistory } from '@/domain/searchHistory'

export const goodsSearchHistory = searchHistory('goods_searches', { maxCount: 20 })
