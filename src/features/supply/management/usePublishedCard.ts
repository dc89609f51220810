import { computed, shallowRef } from 'vue'
import { getGroupSupplyV2EntryDetail } from '@/api/supply'
import type { ManagedCardRecord, SupplyCardPayload } from '@/api/supply'
import { readUpdate } from '@/domain/cards/card'
import { fetchOwnCards } from '@/domain/cards/ownCards'
import { useAppEvent } from '@/platform/events'
import { useLoad } from '@/screen/useLoad'
import { askForRefresh, findCard, leaveCard } from './handOver'
import { findLeadingEntry, readManagedCard, withDetail } from './managed'

/** One of the person's cards: the list has left it here, the server brings it up to date. */
export function usePublishedCard(id: string) {
  const record = shallowRef(findCard(id))

  function take(payload: SupplyCardPayload) {
    record.value = withDetail(record.value!, payload)
    leaveCard(record.value)
  }

  /** Each message is asked for by itself; without any named, one tells what the card says now. */
  async function refresh(ids: readonly number[] = []) {
    if (!record.value) throw Object.assign(new Error('缺少列表中的发布记录，请返回列表重新进入'), { status: 404 })
    const first = findLeadingEntry(readManagedCard(record.value))
    if (!first) throw new Error('该卡片暂无可查询的群聊消息')
    const details = await Promise.all((ids.length ? ids : [first.id]).map(entryId => getGroupSupplyV2EntryDetail(entryId)))
    for (const { data } of details) take(data.card_payload)
    return { data: true }
  }
  const loaded = useLoad(() => refresh())

  /** After a copy: only the list knows where the card stands by now, and it begins with what was sent last. */
  async function renew() {
    askForRefresh()
    const newer = (await fetchOwnCards(record.value!.card_type)).find(({ card_id }) => card_id === record.value?.card_id)
    if (!newer) return
    record.value = newer
    leaveCard(newer)
  }

  useAppEvent('supply_card_v2_update', (data) => {
    const payload = readUpdate(data)
    if (!record.value || !payload || String(payload.card_id) !== String(record.value.card_id)) return
    take(payload as unknown as SupplyCardPayload)
    askForRefresh()
  })

  return { loaded, refresh, renew, card: computed(() => record.value && readManagedCard(record.value as ManagedCardRecord)) }
}
