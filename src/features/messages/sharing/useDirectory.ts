import { reactive, ref, watch } from 'vue'
import { getConversationDirectory } from '@/api/chats'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { usePagedList } from '@/screen/usePagedList'
import { readAddressee } from './directory'
import type { DirectoryTab } from './directory'

/** Milliseconds after the last letter. */
const SEARCH_DELAY = 350

/** The chats to share with. Each tab has its own search and rows, and loads when it is first opened. */
export function useDirectory() {
  const tab = ref<DirectoryTab>('recent')
  const keywords = reactive({ recent: '', group: '', contact: '' })

  const createTabList = (name: DirectoryTab) =>
    usePagedList(
      async (page, limit) =>
        (await getConversationDirectory({ tab: name, keyword: keywords[name].trim(), page, limit })).data,
      { key: row => readAddressee(row, name)?.key ?? row, lazy: true }, // a row without an id is its own key
    )
  const lists = {
    recent: createTabList('recent'),
    group: createTabList('group'),
    contact: createTabList('contact'),
  }

  watch(
    tab,
    name => {
      if (!lists[name].loadedPageCount) void lists[name].refresh()
    },
    { immediate: true },
  )

  const createTabSearch = (name: DirectoryTab) =>
    useDebouncedSearch(
      () => keywords[name],
      () => lists[name].reset(),
      SEARCH_DELAY,
    )
  const searches = {
    recent: createTabSearch('recent'),
    group: createTabSearch('group'),
    contact: createTabSearch('contact'),
  }

  return { tab, keywords, lists, search: () => searches[tab.value].searchNow() }
}
