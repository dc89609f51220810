import { createGoods, getGoodsRecord, getMerchantGoods, updateGoods } from '@/api/goodsAdmin'
import type { GoodsChange, GoodsRecord, MerchantGoodsRow } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { emitAppEvent } from '@/platform/events'
import { announceChange } from '@/screen/changes'
import { createOperation } from '@/session/operation'
import { createAdding } from '../adding'
import './changes'
import { isChanged } from './form'

const adding = createAdding<GoodsChange, 'store_name'>('goods', {
  name: 'store_name',
  add: createGoods,
  list: async (merId, keyword) => ({ data: (await getMerchantGoods(merId, { keyword, page: 1, limit: 20 })).data.list }),
})

/** What the merchant's lists show of it. */
const toRow = ({ slider_image, store_name, skus }: GoodsRecord): Partial<MerchantGoodsRow> =>
  ({ image: slider_image[0], store_name, price: skus[0]?.price, stock: skus.reduce((sum, { stock }) => sum + stock, 0) })

const changing = createOperation('goods_change', {
  send: async ({ merId, id, change }: { merId: Id, id: Id, change: GoodsChange }): Promise<Partial<MerchantGoodsRow>> => (await updateGoods(merId, id, change)).data,
  async find({ merId, id, change }) {
    const { data } = await getGoodsRecord(merId, id)
    return isChanged(change, data) ? toRow(data) : undefined
  },
  about: ({ id }) => id,
  where: '商品管理',
})

/** Puts a new product on sale, or changes the one with this id. */
export async function saveGoods(merId: Id, change: GoodsChange, id?: Id) {
  if (id) {
    // It may arrive twice: nobody has to know what became of the last change before the next one.
    changing.settle(id)
    announceChange('own_goods', id, await changing.run({ merId, id, change }))
  } else {
    await adding.run({ merId, row: change })
    emitAppEvent('own_goods_added')
  }
}

/** Whether one is being sent. */
export const isSaving = (merId: Id, id?: Id) => id ? changing.isRunning(id) : adding.isRunning(merId)
