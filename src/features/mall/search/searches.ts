/*
 * Creates the search history for `goods_searches`, with `most` set to 20.
 */
import { searchHistory } from '@/domain/searchHistory'

export const searches = searchHistory('goods_searches', { most: 20 })
