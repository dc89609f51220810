import { getMemberMessages } from '@/api/groupMessages'
import type { Id } from '@/api/parameters'
import { isRefusal } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { readTime } from '@/ui/formatTime'

/** What the person has brought into a group since then (in ms, by the server's clock). Who isn't in it any more finds nothing. */
export async function fetchOwnMessages(groupId: Id, since: number) {
  const { data: { list } } = await getMemberMessages(groupId, useAppStore().uid!).catch((error: unknown) => {
    if (isRefusal(error)) return { data: { list: [] } }
    throw error
  })
  return list.filter(({ send_time }) => (readTime(send_time)?.getTime() ?? 0) >= since)
}
