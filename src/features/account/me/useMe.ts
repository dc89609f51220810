import { watch } from 'vue'
import { getUserComputeBeans } from '@/api/beans'
import { getMyGroups } from '@/api/groups'
import { orderData } from '@/api/orders'
import { getUserPredictionPower } from '@/api/predictions'
import { getProfileTagEdit } from '@/api/profile'
import { readGroup } from '@/domain/groups/group'
import { readPredictionPower } from '@/domain/market/beans'
import { fetchOwnProfile } from '@/domain/people/ownProfile'
import { readTags } from '@/domain/tags/tag'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { onPageShow, onPullDown } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import type { RequestError } from '@/session/errors'
import { useAppStore } from '@/session/store'

const MAX_TAGS = 8

/**
 * The data of the Me tab, reloaded whenever it becomes visible. The cards read the user's own record from the store,
 * which `fetchOwnProfile` updates.
 */
export function useMe() {
  const store = useAppStore()

  const ownProfile = useLoad(fetchOwnProfile, { lazy: true })
  const tags = useLoad(
    async () => {
      const { selected_tags } = (await getProfileTagEdit({ page: 1, limit: MAX_TAGS })).data
      const names = readTags(selected_tags).map(({ tag_name }) => tag_name)
      return { data: names.slice(0, MAX_TAGS) } // the reply can have more tags than `limit`
    },
    { lazy: true },
  )
  const beans = useLoad(getUserComputeBeans, {
    lazy: true,
    onFailure: error => toast((error as RequestError).message || '算力豆余额获取失败'),
  })
  const power = useLoad(async () => ({ data: readPredictionPower((await getUserPredictionPower()).data) }), {
    lazy: true,
  })
  const groups = useLoad(
    async () => ({ data: (await getMyGroups('all')).data.map(group => readGroup(group)).filter(({ id }) => id) }),
    { lazy: true },
  )
  const orders = useLoad(orderData, { lazy: true })

  const requests = [ownProfile, tags, beans, power, groups, orders]
  const load = () => Promise.all(requests.map(request => request.reload({ silent: true })))
  const clear = () => {
    for (const request of requests) request.clear()
  }

  useAppEvent('compute_beans_changed', () => beans.reload({ silent: true }))
  onPageShow(() => (store.isLogin ? void load() : clear()))
  watch(
    () => store.isLogin,
    isLogin => {
      if (!isLogin) clear()
    },
  )
  onPullDown(() => (store.isLogin ? load() : clear()))

  return { ownProfile, tags, beans, power, groups, orders }
}
