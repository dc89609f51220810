import { watch } from 'vue'
import { getMyGroups } from '@/api/groups'
import { getUserComputeBeans, getUserPredictionPower } from '@/api/market'
import { orderData } from '@/api/orders'
import { getProfileTagEdit } from '@/api/profile'
import { findRecord } from '@/domain/tags/offer'
import { readTagNames } from '@/domain/tags/tag'
import { toast } from '@/platform/feedback'
import { onPageShow, onPullDown } from '@/platform/pages'
import type { RequestError } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { fetchOwnRecord } from '../ownRecord'
import { readBeans, readPredictionPower } from './figures'
import { readMyGroups } from './groups'
import { usePart } from './usePart'

const MOST_TAGS = 8

/** What the me tab shows, fresh each time it comes into sight. The person's own record is the store's. */
export function useMe() {
  const store = useAppStore()

  const record = usePart(fetchOwnRecord)
  const tags = usePart(async () => {
    const answer = findRecord(await getProfileTagEdit({ page: 1, limit: MOST_TAGS }), 'max_selected', 'preset_tags', 'categories')
    return readTagNames(answer.selected_tags).slice(0, MOST_TAGS)
  })
  const beans = usePart(async () => readBeans((await getUserComputeBeans()).data), (error) => {
    toast((error as RequestError).message || '算力豆余额获取失败')
  })
  const power = usePart(async () => readPredictionPower((await getUserPredictionPower()).data))
  const groups = usePart(async () => readMyGroups((await getMyGroups('all')).data))
  const orders = usePart(async () => (await orderData()).data)

  const parts = [record, tags, beans, power, groups, orders]
  const load = () => Promise.all(parts.map(part => part.load()))
  const clear = () => { for (const part of parts) part.clear() }

  onPageShow(() => store.isLogin ? void load() : clear())
  watch(() => store.isLogin, (signedIn) => { if (!signedIn) clear() })
  onPullDown(() => {
    if (store.isLogin) return load()
    clear()
    store.UPDATE_USERINFO({})
  })

  return { record, tags, beans, power, groups, orders }
}
