import type { TradeListing } from '@/api/trade'
import { isOnShelf } from '@/domain/trade/listing'
import { listingDeletion } from '@/domain/trade/listingDeletion'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { showModal, toast } from '@/platform/feedback'
import { openPage, topPage, usePage } from '@/platform/pages'
import { announceChange, announceRemoval } from '@/screen/changes'
import { useClosePage } from '@/screen/useClosePage'
import { useTask } from '@/screen/useTask'

/** `status` of a listing that isn't shown in the market. */
const OFFLINE = 2

/** The owner's actions on a listing. `unlistOrDelete` takes it offline, or deletes it if it is offline already. */
export function useOwnerActions(kind: TradeKind, getListing: () => TradeListing) {
  const { formPage, setStatus, recordType, ownType, manageTitle } = tradeKinds[kind]
  const page = usePage()
  const closePage = useClosePage()

  async function unlist({ id }: TradeListing) {
    const { confirm } = await showModal({ content: '确定下架吗？', confirmText: '下架' })
    if (!confirm) return
    await setStatus({ id, status: OFFLINE })
    announceChange(recordType, id, { status: OFFLINE })
    toast('下架成功')
    const ownListings = { type: ownType, title: manageTitle, status: OFFLINE }
    if (topPage() === page) await openPage('/pages/users/publish_management/index', ownListings)
  }

  async function remove({ id }: TradeListing) {
    const { confirm } = await showModal({ content: '确定删除吗？', confirmText: '删除', danger: true })
    if (!confirm) return
    await listingDeletion.run({ kind, id })
    announceRemoval(recordType, id)
    closePage()
    toast('删除成功')
  }

  const unlistOrDelete = useTask(
    () => (isOnShelf(getListing()) ? unlist(getListing()) : remove(getListing())),
    undefined,
    { key: `unlist or delete ${kind} ${getListing().id}` },
  )

  return { unlistOrDelete, edit: () => openPage(formPage, { id: getListing().id }) }
}
