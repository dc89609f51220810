import { reactive, ref } from 'vue'
import { getVideoPosts, plantDetailApi } from '@/api/community'
import { postSync, readPost } from '@/domain/community/post'
import { toast } from '@/platform/feedback'
import { usePagedList } from '@/screen/usePagedList'

type VideoTab = 'follow' | 'recommend'

/** Videos to swipe through: first the tapped one, then those of a feed. */
export function useVideoPosts(tappedId: string | undefined, initialTab: VideoTab) {
  const tab = ref(initialTab)
  /** The tab of the loaded videos. It changes once the new ones have arrived. */
  let loadedTab = initialTab
  let firstId = tappedId
  /** The tapped video was loaded, but the first page of the feed failed. So all pages of the feed come one page later. */
  let isFeedMissing = false

  const list = usePagedList(async (page, limit) => {
    const feedPage = page > 1 && isFeedMissing ? page - 1 : page
    const [tappedPost, feed] = await Promise.all([
      page === 1 && firstId ? plantDetailApi(firstId) : undefined,
      // If only the feed fails, the tapped video is shown.
      getVideoPosts({ tab: tab.value, page: feedPage, limit }).catch((error) => { if (page > 1 || !firstId) throw error }),
    ])
    if (page === 1) isFeedMissing = !feed
    if (tappedPost && !tappedPost.data) toast('内容不存在，可能被删除了哦~')
    const list = [...tappedPost?.data ? [tappedPost.data] : [], ...feed?.data.list ?? []].map(readPost)
    return feed ? list : { list, count: Infinity } // otherwise the short page would count as the last one
  }, { key: ({ id }) => id, limit: 10, sync: postSync })

  /** Returns whether the other tab's videos were loaded. */
  async function showTab(chosen: VideoTab) {
    if (chosen === tab.value) return false
    tab.value = chosen
    const previousFirstId = firstId
    firstId = undefined
    const isLoaded = await list.reset({ keepRows: true })
    if (tab.value !== chosen) return false
    if (isLoaded || !list.items.length) loadedTab = chosen // without earlier videos, the new tab stays and shows the error
    else {
      tab.value = loadedTab
      firstId = previousFirstId
    }
    return isLoaded
  }

  /** The list starts with this video when it reloads, for example after a login. Ignored while another tab loads, whose list doesn't contain it. */
  const setFirstId = (id: string) => { if (tab.value === loadedTab) firstId = id }

  return reactive({ tab, list, showTab, setFirstId })
}
