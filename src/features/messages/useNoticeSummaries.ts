import { computed, watch } from 'vue'
import type { NoticeCounts } from '@/api/notices'
import { followlst } from '@/api/profile'
import { formatMessageTime, getSortTime } from '@/domain/messages/time'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useLoad } from '@/screen/useLoad'
import { useAppStore } from '@/session/store'
import { describeFollower, describeNotice } from './describeNotice'

/** The newest notice of a kind, and the number of unread ones. Shown as a row among the conversations. */
export interface NoticeSummary {
  kind: 'interactions' | 'followers'
  name: string
  message: string
  time: string
  sortTime: number
  count: number
}

/** Summaries of the interactions and of the new followers. */
export function useNoticeSummaries() {
  const store = useAppStore()
  const followerNotices = useLoad(
    async () => {
      for (;;) {
        const readCountBefore = noticeCountRefresher.getMutationGeneration() // how often the user has read something
        const reply = await followlst({ action: 2, page: 1, search: '', limit: 1 }) // the latest new follower
        const hasReadMeanwhile = readCountBefore !== noticeCountRefresher.getMutationGeneration()
        if (!hasReadMeanwhile) return reply // otherwise its count is outdated, and it loads again
      }
    },
    { lazy: true },
  )
  watch(() => `${store.token} ${store.uid}`, followerNotices.clear)

  const interactions = computed((): NoticeSummary => {
    const counts = store.noticeCountData as NoticeCounts | null
    const { count, last_msg } = counts?.interactive ?? {}
    const notice = last_msg?.create_time ? last_msg : undefined
    const noMessage = counts ? '暂无消息' : '' // not loaded yet
    return {
      kind: 'interactions',
      name: '互动消息',
      message: notice ? describeNotice(notice) : noMessage,
      time: formatMessageTime(notice?.create_time),
      sortTime: getSortTime(notice?.create_time),
      count: count ?? 0,
    }
  })

  const followers = computed((): NoticeSummary => {
    const { list, notice_last_date, notice_count } = followerNotices.data ?? {}
    return {
      kind: 'followers',
      name: '我的粉丝',
      message: followerNotices.data ? describeFollower(list?.[0]) : '', // not loaded yet
      time: formatMessageTime(notice_last_date),
      sortTime: getSortTime(notice_last_date),
      count: notice_count ?? 0,
    }
  })

  return {
    summaries: computed(() => [interactions.value, followers.value]),
    refresh: () => followerNotices.reload({ silent: true }),
    /** After the user has marked everything as read. */
    clear() {
      if (followerNotices.data) followerNotices.setData({ ...followerNotices.data, notice_count: 0 })
    },
  }
}
