import { computed, watch } from 'vue'
import type { NoticeCounts } from '@/api/notices'
import { followlst } from '@/api/profile'
import { formatMessageTime, getSortTime } from '@/domain/messages/time'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useLoad } from '@/screen/useLoad'
import { useAppStore } from '@/session/store'
import { describeFollower, describeNotice } from './describeNotice'

/** A row of the conversation list that opens a page of notices. */
export interface NoticeRow {
  kind: 'interactions' | 'followers'
  name: string
  message: string
  time: string
  sortTime: number
  count: number
}

/** The rows for interactions and for new followers. */
export function useNoticeRows() {
  const store = useAppStore()
  const followerNotices = useLoad(
    async () => {
      for (;;) {
        const readCountBefore = noticeCountRefresher.getMutationGeneration() // how often the user has read something
        const reply = await followlst({ action: 2, page: 1, search: '', limit: 1 }) // the latest new follower
        // If something was read during the request, the reply is outdated. Loads again.
        if (readCountBefore === noticeCountRefresher.getMutationGeneration()) return reply
      }
    },
    { lazy: true },
  )
  watch(() => `${store.token} ${store.uid}`, followerNotices.clear)

  const interactions = computed((): NoticeRow => {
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

  const followers = computed((): NoticeRow => {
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
    noticeRows: computed(() => [interactions.value, followers.value]),
    refresh: () => followerNotices.reload({ silent: true }),
    /** After the user has marked everything as read. */
    clear() {
      if (followerNotices.data) followerNotices.setData({ ...followerNotices.data, notice_count: 0 })
    },
  }
}
