import type { MerchantGoodsRow } from '@/api/goodsAdmin'

/** Declares the changes of a merchant's products that pages announce to each other. */

declare module '@/screen/changes' {
  interface ChangingRecords {
    own_goods: MerchantGoodsRow
  }
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A merchant has created or restored a product, or moved it to another category. Lists have to reload. */
    own_goods_added: void
  }
}
