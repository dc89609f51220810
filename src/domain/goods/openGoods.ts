import type { MallGoodsItem } from '@/api/goods'
import type { Id } from '@/api/parameters'
import { openPage } from '@/platform/pages'
import { useAppStore } from '@/session/store'
import { getGoodsId } from './goods'

type GoodsToOpen = Parameters<typeof getGoodsId>[0] & Pick<MallGoodsItem, 'product_type' | 'activity_id' | 'stop_time'>

/**
 * Opens the page for the product's kind of sale. `spid` is the user who has shared the product, by default the viewer:
 * that has no effect for themselves (`bindReferral`), but for people who open a copy of the page's address.
 */
export function openGoods(
  { product_type, activity_id, stop_time, ...goods }: GoodsToOpen,
  spid: Id | undefined = useAppStore().uid ?? undefined,
) {
  const id = getGoodsId(goods)
  switch (product_type) {
    case 1:
      return openPage('/pages/activity/goods_seckill_details/index', { id, time: stop_time, spid }) // flash sale
    case 2:
      return openPage('/pages/activity/presell_details/index', { id: activity_id, spid }) // presale
    case 4:
      return openPage('/pages/activity/combination_details/index', { id: activity_id, spid }) // group buy
    case 40:
      return openPage('/pages/activity/combination_status/index', { id: activity_id, spid }) // status of a group buy
    default:
      return openPage('/pages/goods_details/index', { id, spid })
  }
}
