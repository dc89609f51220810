/*
 * Builds the two notice rows of the conversation list as computed values, so they follow their
 * sources without being rebuilt by hand. The interactions row reads the notice counts in the
 * store, while the followers row comes from a request made here. Reloading and clearing therefore
 * affect the followers row alone.
 */
import { computed, watch } from 'vue'
import type { NoticeCounts } from '@/api/notices'
import { followlst } from '@/api/profile'
import { formatMessageTime, getSortTime } from '@/domain/messages/time'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useLoad } from '@/screen/useLoad'
import { useAppStore } from '@/session/store'
import { describeFollower, describeNotice } from './entries'

/** A row of the conversation list that opens a page of notices. */
export interface SummaryRow {
  kind: 'interactions' | 'followers'
  name: string
  message: string
  time: string
  sortTime: number
  count: number
}

/** The rows for interactions and for new followers. */
export function useEntries() {
  const store = useAppStore()
  const follows = useLoad(async () => {
    for (;;) {
      // Must be read before the request, since the comparison afterwards detects reads in between.
      // With 4 before and 5 after, the reply is dropped and the loop asks again with 5 as the new
      // start. A failed request leaves the loop by throwing.
      const generation = noticeCountRefresher.getMutationGeneration()
      const reply = await followlst({ action: 2, page: 1, search: '', limit: 1 })
      // Something was read during the request, so the response is outdated. Loads again.
      if (generation === noticeCountRefresher.getMutationGeneration()) return reply
    }
  }, { lazy: true })
  // Both values are joined into one string, so a change of either triggers the clearing.
  watch(() => `${store.token} ${store.uid}`, follows.clear)

  const interactions = computed((): SummaryRow => {
    const { count, last_msg } = (store.noticeCountData as NoticeCounts | null)?.interactive ?? {}
    // A message without a creation time counts as none, so text, time and sort time fall back
    // together.
    const notice = last_msg?.create_time ? last_msg : undefined
    return {
      kind: 'interactions',
      name: '互动消息',
      message: notice ? describeNotice(notice) : '暂无消息',
      time: formatMessageTime(notice?.create_time),
      sortTime: getSortTime(notice?.create_time),
      count: count ?? 0,
    }
  })

  const followers = computed((): SummaryRow => {
    const { list, notice_last_date, notice_count } = follows.data ?? {}
    return {
      kind: 'followers',
      name: '我的粉丝',
      message: follows.data ? describeFollower(list?.[0]) : '', // not loaded yet
      time: formatMessageTime(notice_last_date),
      sortTime: getSortTime(notice_last_date),
      count: notice_count ?? 0,
    }
  })

  return {
    entries: computed(() => [interactions.value, followers.value]),
    refresh: () => follows.reload({ silent: true }),
    // Replaces only the count, so the latest follower and the date stay. Before the first load
    // nothing is set, because any data object would end the row's blank "not loaded" state.
    clear() { if (follows.data) follows.put({ ...follows.data, notice_count: 0 }) },
  }
}
