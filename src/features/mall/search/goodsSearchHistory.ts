import { searchHistory } from '@/domain/searchHistory'

export const goodsSearchHistory = searchHistory('goods_searches', { most: 20 })
