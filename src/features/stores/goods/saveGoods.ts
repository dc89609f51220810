import { createGoods, getMerchantGoods, updateGoods } from '@/api/goodsAdmin'
import type { GoodsChange } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { announceChange } from '@/screen/changes'
import { createShopRecordCall } from '../createShopRecordCall'
import './changes' // declares `own_goods` and `own_goods_added`

export const newGoodsCall = createShopRecordCall<GoodsChange, 'store_name', 'product_id'>('goods', {
  nameField: 'store_name',
  idField: 'product_id',
  resultPage: '商品管理',
  create: createGoods,
  fetchRecords: async (merId, keyword) => ({
    data: (await getMerchantGoods(merId, { keyword, page: 1, limit: 100 })).data.list,
  }),
})

/** Creates a product, or changes the one with this id. */
export async function saveGoods(merId: Id, change: GoodsChange, id?: Id) {
  if (id) {
    announceChange('own_goods', id, (await updateGoods(merId, id, change)).data)
    if (change.mer_cate_id === undefined) return
  } else {
    await newGoodsCall.run({ merId, row: change })
  }
  emitAppEvent('own_goods_added') // also a product in another category: lists can be filtered by category
}
