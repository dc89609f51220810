/*
 * Turns action names into buttons for a merchant's product. A tap goes through one shared task,
 * which runs the action: it opens a page, or sends a request and then tells the open lists what
 * changed. The lists are told only after the request has succeeded, so a failed one leaves their
 * rows as they were.
 */
import {
  deleteGoods,
  getGoodsRecord,
  recycleGoods,
  restoreGoods,
  setGoodsRecommended,
  setGoodsShown,
} from '@/api/goodsAdmin'
import type { MerchantGoodsRow } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { showModal, toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { announceChange, announceRemoval } from '@/screen/changes'
import { useTask } from '@/screen/useTask'
import { createDeletion, isRefused } from '@/session/deletion'
import type { Action } from '@/ui/action'
import './changes' // declares `own_goods` and `own_goods_added`
import type { GoodsActionName } from './goodsActions'

/**
 * A product counts as gone when loading its record is refused.
 */
const goodsDeletion = createDeletion('goods_deletion', {
  remove: ({ merId, id }: { merId: Id; id: Id }) => deleteGoods(merId, id),
  isGone: ({ merId, id }) => isRefused(getGoodsRecord(merId, id)),
})

/** Returns a function that creates the buttons for a merchant's product. */
export function useGoodsActions(merId: Id) {
  /** Changes the row in all open lists when the request has succeeded. */
  async function changeRow(
    row: MerchantGoodsRow,
    request: Promise<{ message?: string }>,
    change: Partial<MerchantGoodsRow>,
  ) {
    // The caller has already started the request. If it rejects, neither the announcement nor the
    // success toast happens.
    const { message } = await request
    announceChange('own_goods', row.product_id, change)
    toast(message || '操作成功')
  }
  /** Removes the row from all open lists when the request has succeeded. */
  async function removeRow(row: MerchantGoodsRow, request: Promise<{ message?: string }>) {
    const { message } = await request
    announceRemoval('own_goods', row.product_id)
    toast(message || '操作成功')
  }
  const setShown = (row: MerchantGoodsRow, is_show: 0 | 1) =>
    changeRow(row, setGoodsShown(merId, row, is_show), { is_show })
  const setRecommended = (row: MerchantGoodsRow, is_good: 0 | 1) =>
    changeRow(row, setGoodsRecommended(merId, row, is_good), { is_good })
  async function restore(row: MerchantGoodsRow) {
    // Has to finish first: if restoring fails, the error skips the event below.
    await removeRow(row, restoreGoods(merId, row))
    emitAppEvent('own_goods_added') // it appears in other lists instead
  }
  async function deleteForever(row: MerchantGoodsRow) {
    const { confirm } = await showModal({
      content: '删除后无法恢复，确定删除这件商品吗？',
      confirmText: '删除',
      danger: true,
    })
    // Cancelling ends the action normally, without a request or a toast.
    if (!confirm) return
    // Supplies the `message` that `removeRow` shows, whatever the deletion itself returns.
    const deletion = goodsDeletion.run({ merId, id: row.product_id }).then(() => ({ message: '删除成功' }))
    await removeRow(row, deletion)
  }

  // Building an action sends nothing. Requests start in `run`, so these functions can be called
  // just to get a label.
  const actions: Record<GoodsActionName, (row: MerchantGoodsRow) => Action> = {
    hide: row => ({ label: '下架', run: () => setShown(row, 0) }),
    show: row => ({ label: '上架', kind: 'accent', run: () => setShown(row, 1) }),
    edit: ({ product_id }) => ({
      label: '编辑',
      // The form reads both names from its query, and loads an existing product only if
      // `product_id` is there.
      run: () => openPage('/pages/product/addGoods/index', { mer_id: merId, product_id }),
    }),
    preview: ({ product_id }) => ({
      label: '预览',
      run: () => openPage('/pages/goods_details/index', { id: product_id }),
    }),
    // The row's current flag decides both the label and the value sent: with `is_good` 1, the
    // button reads 取消推荐 and sends 0.
    recommend: row =>
      row.is_good
        ? { label: '取消推荐', run: () => setRecommended(row, 0) }
        : { label: '店铺推荐', run: () => setRecommended(row, 1) },
    // Has the same label as `delete` but asks nothing first, as `restore` can bring the product
    // back.
    recycle: row => ({ label: '删除', kind: 'danger', run: () => removeRow(row, recycleGoods(merId, row)) }),
    restore: row => ({ label: '恢复', run: () => restore(row) }),
    delete: row => ({ label: '删除', kind: 'danger', run: () => deleteForever(row) }),
  }

  // The key combines action and product, such as `hide goods 12`, so that `busy` concerns one
  // button of one row.
  const task = useTask(
    async (row: MerchantGoodsRow, name: GoodsActionName) => actions[name](row).run(),
    '操作失败，请重试',
    { key: ({ product_id }, name) => `${name} goods ${product_id}` },
  )
  return (row: MerchantGoodsRow, names: GoodsActionName[]) =>
    names.map(name => ({
      ...actions[name](row),
      // Must come after the spread, because it replaces the action's own `run` with the one that
      // goes through the task.
      run: () => task.run(row, name),
      busy: task.isRunning(row, name),
    }))
}
