import { reactive, ref } from 'vue'
import { getFilms, plantDetailApi } from '@/api/community'
import { followPosts, readPost } from '@/domain/community/post'
import { toast } from '@/platform/feedback'
import { usePagedList } from '@/screen/usePagedList'

type FilmTab = 'follow' | 'recommend'

/** Films to swipe through: first the one that was tapped, then those of a feed. */
export function useFilms(first: string | undefined, tabAtFirst: FilmTab) {
  const tab = ref(tabAtFirst)
  let opening = first

  const list = usePagedList(async (page, limit) => {
    const [tapped, feed] = await Promise.all([
      page === 1 && opening ? plantDetailApi(opening) : undefined,
      // What was tapped is shown even when nothing comes after it.
      getFilms({ tab: tab.value, page, limit }).catch((error) => { if (page > 1 || !opening) throw error }),
    ])
    if (tapped && !tapped.data) toast('内容不存在，可能被删除了哦~')
    return [...tapped?.data ? [tapped.data] : [], ...feed?.data.list ?? []].map(readPost)
  }, { key: ({ id }) => id, limit: 10, follows: followPosts })

  async function show(chosen: FilmTab) {
    const former = tab.value
    if (chosen === former) return
    tab.value = chosen
    opening = undefined
    const came = await list.refresh()
    // The films of the former tab are still there.
    if (!came && list.items.length && tab.value === chosen) tab.value = former
  }

  return reactive({ tab, list, show })
}
