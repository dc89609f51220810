import { collectGoods, uncollectGoods } from '@/api/goods'
import type { GoodsDetail } from '@/api/goods'
import { toast } from '@/platform/feedback'
import { announceChange } from '@/screen/changes'
import { optimisticToggle } from '@/screen/optimisticToggle'

declare module '@/screen/changes' {
  interface ChangingRecords {
    goods: Pick<GoodsDetail, 'is_collect'>
  }
}

/** Adds a product to the favourites, or removes it. */
export const toggleFavorite = ({ product_id, is_collect }: Pick<GoodsDetail, 'product_id' | 'is_collect'>) =>
  optimisticToggle(`goods ${product_id}`, {
    apply: () => announceChange('goods', product_id, { is_collect: !is_collect }),
    rollback: () => announceChange('goods', product_id, { is_collect }),
    async send() {
      const { message } = await (is_collect ? uncollectGoods([product_id]) : collectGoods([product_id]))
      toast(message || (is_collect ? '已取消收藏' : '收藏成功'))
    },
  })
