import { reactive } from 'vue'
import { deleteNotice, getNoticeList, readNotice } from '@/api/notices'
import type { InteractionNotice } from '@/api/notices'
import { commentLike } from '@/api/trade'
import { toast } from '@/platform/feedback'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { announceChange, announceRemoval, changeById } from '@/screen/changes'
import { optimisticToggle } from '@/screen/optimisticToggle'
import { usePagedList } from '@/screen/usePagedList'
import { useTask } from '@/screen/useTask'
import { useAppStore } from '@/session/store'

declare module '@/screen/changes' {
  interface ChangingRecords {
    notice: { is_like: 0 | 1 }
  }
}

/**
 * The notices of these types, separated by commas. Loading them marks all as read, and updates the count in the tab
 * bar.
 */
export function useInteractionNotices(type: string) {
  const store = useAppStore()

  const list = usePagedList(
    async (page, limit) => {
      const { data } = await getNoticeList({ page, limit, type })
      void markRead().catch(error => console.warn('[messages] the notices could not be marked as read', error))
      return data ?? []
    },
    {
      key: ({ id }) => id,
      limit: 10,
      onReturn: 'always',
      sync: {
        notice: changeById('id'),
        person(notice, { id, change }) {
          const { reply: user } = notice
          return user && String(user.uid) === id ? { ...notice, reply: { ...user, ...change } } : notice
        },
      },
    },
  )

  async function markRead() {
    await readNotice(0, { action: 2 }) // all interactions
    void noticeCountRefresher.refreshAfterRead()
    // Shows 0 at once, in the badge and in the messages tab. The server's counts follow a moment later.
    store.UPDATE_UNREAD_COUNT({ interactive_count: 0 })
    if (store.noticeCountData)
      store.UPDATE_NOTICE_COUNT_DATA({
        ...store.noticeCountData,
        interactive: { ...store.noticeCountData.interactive, count: 0 },
      })
  }

  const remove = useTask(
    async ({ id }: InteractionNotice) => {
      await deleteNotice(id)
      announceRemoval('notice', id)
      toast('删除成功', 'success')
    },
    '删除失败',
    { key: ({ id }) => `delete notice ${id}` },
  )

  function toggleLike({ id, comment_id, is_like }: InteractionNotice) {
    const [previousValue, newValue] = is_like ? ([1, 0] as const) : ([0, 1] as const)
    return optimisticToggle(`notice ${id}`, {
      apply: () => announceChange('notice', id, { is_like: newValue }),
      rollback: () => announceChange('notice', id, { is_like: previousValue }),
      send: () => commentLike(comment_id, { typ: newValue, pk_type: 0 }), // `pk_type` 0: a comment, not a listing
    })
  }

  return reactive({ list, remove, toggleLike })
}
