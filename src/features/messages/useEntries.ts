import { computed, shallowRef, watch } from 'vue'
import { followlst } from '@/api/profile'
import type { FollowPage } from '@/api/profile'
import { isRecord } from '@/domain/fields'
import { formatMessageTime, getSortTime } from '@/domain/messages/time'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { useCurrent } from '@/screen/useCurrent'
import { useAppStore } from '@/session/store'
import { describeFollower, describeNotice } from './entries'

/** A row among the conversations that isn't one. */
export interface SummaryRow {
  kind: 'interactions' | 'followers'
  name: string
  message: string
  time: string
  sortTime: number
  count: number
}

/** What others did and who began to follow: each has a page of its own and a row among the conversations. */
export function useEntries() {
  const store = useAppStore()
  const current = useCurrent()
  const follows = shallowRef<FollowPage>()
  watch(() => `${store.token} ${store.uid}`, () => { follows.value = undefined })

  const interactions = computed((): SummaryRow => {
    const { count, last_msg } = store.noticeCountData?.interactive ?? {}
    const notice = isRecord(last_msg) && last_msg.create_time ? last_msg : undefined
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
    const { list, notice_last_date, notice_count } = follows.value ?? {}
    return {
      kind: 'followers',
      name: '我的粉丝',
      message: describeFollower(list?.[0]),
      time: formatMessageTime(notice_last_date),
      sortTime: getSortTime(notice_last_date),
      count: notice_count ?? 0,
    }
  })

  /** The row keeps what it shows when this fails. */
  async function refresh(): Promise<void> {
    const wanted = current.begin()
    const reads = noticeCountRefresher.getMutationGeneration()
    const reply = await followlst({ action: 2, page: 1, search: '', limit: 1 }).catch(() => undefined)
    if (!wanted() || !reply?.data) return
    if (reads !== noticeCountRefresher.getMutationGeneration()) return refresh()
    follows.value = reply.data
  }

  return {
    entries: computed(() => [interactions.value, followers.value]),
    refresh,
    clear() { if (follows.value) follows.value = { ...follows.value, notice_count: 0 } },
  }
}
