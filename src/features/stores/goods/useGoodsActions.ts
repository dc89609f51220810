import { deleteGoods, recycleGoods, restoreGoods, setGoodsRecommended, setGoodsShown } from '@/api/goodsAdmin'
import type { MerchantGoodsRow } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { showModal, toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { announceChange, announceRemoval } from '@/screen/changes'
import { useTask } from '@/screen/useTask'
import type { Action } from '@/ui/action'
import type { GoodsAct } from './actions'
import './changes'

/** Does what a merchant taps below a product. Every list that shows it hears of it. */
export function useGoodsActions(merId: Id) {
  const set = async (row: MerchantGoodsRow, call: Promise<{ message?: string }>, change: Partial<MerchantGoodsRow>) => {
    const { message } = await call
    announceChange('own_goods', row.product_id, change)
    toast(message ?? '')
  }
  const remove = async (row: MerchantGoodsRow, call: Promise<{ message?: string }>) => {
    const { message } = await call
    announceRemoval('own_goods', row.product_id)
    toast(message ?? '')
  }

  const show = useTask((row: MerchantGoodsRow, is_show: 0 | 1) => set(row, setGoodsShown(merId, row.product_id, is_show), { is_show }))
  const recommend = useTask((row: MerchantGoodsRow, is_good: 0 | 1) => set(row, setGoodsRecommended(merId, row.product_id, is_good), { is_good }))
  const recycle = useTask((row: MerchantGoodsRow) => remove(row, recycleGoods(merId, row.product_id)))
  const restore = useTask(async (row: MerchantGoodsRow) => {
    await remove(row, restoreGoods(merId, row.product_id))
    emitAppEvent('own_goods_added')
  })
  const forget = useTask(async (row: MerchantGoodsRow) => {
    const { confirm } = await showModal({ content: '删除后无法恢复，确定删除这件商品吗？', confirmText: '删除', danger: true })
    if (confirm) await remove(row, deleteGoods(merId, row.product_id))
  })

  const actions: Record<GoodsAct, (row: MerchantGoodsRow) => Action> = {
    hide: row => ({ label: '下架', run: () => show.run(row, 0) }),
    show: row => ({ label: '上架', kind: 'accent', run: () => show.run(row, 1) }),
    edit: ({ product_id }) => ({ label: '编辑', run: () => openPage('/pages/product/addGoods/index', { mer_id: merId, product_id }) }),
    preview: ({ product_id }) => ({ label: '预览', run: () => openPage('/pages/goods_details/index', { id: product_id }) }),
    recommend: row => row.is_good
      ? { label: '取消推荐', run: () => recommend.run(row, 0) }
      : { label: '店铺推荐', run: () => recommend.run(row, 1) },
    recycle: row => ({ label: '删除', kind: 'danger', run: () => recycle.run(row) }),
    restore: row => ({ label: '恢复', run: () => restore.run(row) }),
    delete: row => ({ label: '删除', kind: 'danger', run: () => forget.run(row) }),
  }

  return (row: MerchantGoodsRow, acts: GoodsAct[]) => acts.map(act => actions[act](row))
}
