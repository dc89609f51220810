import { reactive, ref, watch } from 'vue'
import { getConversationDirectory } from '@/api/chats'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { usePagedList } from '@/screen/usePagedList'
import { readAddressee } from './directory'
import type { DirectoryTab } from './directory'

const tabs = ['recent', 'group', 'contact'] as const

/** The chats to share with. Each tab has its own search and rows, and loads when it is first opened. */
export function useDirectory() {
  const tab = ref<DirectoryTab>('recent')
  const words = reactive({ recent: '', group: '', contact: '' })

  const openTab = (name: DirectoryTab) => usePagedList(async (page, limit) => {
    const { data } = await getConversationDirectory({ tab: name, keyword: words[name].trim(), page, limit })
    return data.list
  }, { key: row => readAddressee(row, name)?.key ?? row, lazy: true })
  const lists = Object.fromEntries(tabs.map(name => [name, openTab(name)])) as Record<DirectoryTab, ReturnType<typeof openTab>>

  watch(tab, (name) => { if (!lists[name].pages) void lists[name].refresh() }, { immediate: true })

  const debouncedSearch = useDebouncedSearch(() => words[tab.value], () => lists[tab.value].reset(), 350)
  watch(tab, debouncedSearch.stop, { flush: 'sync' }) // the text changes with the tab: no search

  return { tab, words, lists, search: debouncedSearch.now }
}
