/*
 * Builds the home page layout of one shop out of a list of blocks, and returns it in a map by shop
 * id. The product block is filled from the world's own products, so it follows changes in the
 * product seeds, while the links in the carousel are fixed paths.
 */
import type { DecorationLayout } from '@/api/decoration'
import type { World } from '..'
import { goodsOf } from '../goods'
import { createLink, createLayout } from './decoration'

/** 鼎新智算服务器专营店. */
const SHOP_ID = 3

/** Home pages designed by merchants, by shop. */
export function seedStoreDesigns(world: World) {
  // 0: ordinary products.
  const goods = [...goodsOf(world).products.values()].filter(({ mer_id, product_type }) => mer_id === SHOP_ID && product_type === 0)
  // A shop without an entry here gets `undefined` from the map. The product block takes the first
  // six matches in the order of the products map, or fewer if the shop has fewer.
  return new Map<number, DecorationLayout>([
    [
      SHOP_ID,
      createLayout(
        103 /* id */,
        '鼎新智算',
        {
          name: 'headerSerch',
        },
        {
          name: 'tabNav',
          // `pid` is the category of a tab.
          tabItemConfig: {
            list: [{ info: [{ value: '首页' }] }, { info: [{ value: '显卡' }], pid: 1 }, { info: [{ value: '整机' }], pid: 13 }],
          },
        },
        {
          name: 'swiperBg',
          swiperStyle: { type: 1 }, // carousel
          swiperConfig: {
            list: [
              createLink('photo-racks', '整机现货', '/pages/goods_details/index?id=1'),
              createLink('photo-boxes', '内存整箱', '/pages/store/list/index'),
            ],
          },
        },
        {
          name: 'coupon',
        },
        {
          name: 'goodList',
          tabConfig: { tabVal: 1 }, // two columns
          goodsList: { list: goods.slice(0, 6).map(({ product_id }) => ({ product_id })) },
        },
        {
          name: 'promotionList',
          tabItemConfig: { list: [{ info: [{ value: '全部' }], pid: '' }] },
        },
      ),
    ],
  ])
}
