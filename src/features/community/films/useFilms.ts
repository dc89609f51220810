import { reactive, ref } from 'vue'
import { getFilms, plantDetailApi } from '@/api/community'
import { followPosts, readPost } from '@/domain/community/post'
import { toast } from '@/platform/feedback'
import { usePagedList } from '@/screen/usePagedList'

type FilmTab = 'follow' | 'recommend'

/** Videos to swipe through: first the tapped one, then those of a feed. */
export function useFilms(tapped: string | undefined, tabAtFirst: FilmTab) {
  const tab = ref(tabAtFirst)
  /** The tab of the loaded videos. It changes once the new ones have arrived. */
  let shown = tabAtFirst
  let first = tapped
  /** The tapped video was loaded, but the first page of the feed failed. */
  let isAlone = false

  const list = usePagedList(async (page, limit) => {
    const [opening, feed] = await Promise.all([
      page === 1 && first ? plantDetailApi(first) : undefined,
      // If only the feed fails, the tapped video is shown.
      getFilms({ tab: tab.value, page: page > 1 && isAlone ? page - 1 : page, limit }).catch((error) => { if (page > 1 || !first) throw error }),
    ])
    if (page === 1) isAlone = !feed
    if (opening && !opening.data) toast('内容不存在，可能被删除了哦~')
    const list = [...opening?.data ? [opening.data] : [], ...feed?.data.list ?? []].map(readPost)
    return feed ? list : { list, count: Infinity }
  }, { key: ({ id }) => id, limit: 10, sync: followPosts })

  /** Returns whether the other tab's videos were loaded. */
  async function show(chosen: FilmTab) {
    if (chosen === tab.value) return false
    tab.value = chosen
    const former = first
    first = undefined
    const came = await list.reset({ keepRows: true })
    if (tab.value !== chosen) return false
    if (came || !list.items.length) shown = chosen
    else {
      tab.value = shown
      first = former
    }
    return came
  }

  /** After signing in on the way, the user returns to the same video. */
  const keep = (id: string) => { if (tab.value === shown) first = id }

  return reactive({ tab, list, show, keep })
}
