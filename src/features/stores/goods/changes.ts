import type { MerchantGoodsRow } from '@/api/goodsAdmin'

declare module '@/screen/changes' {
  interface ChangingRecords { own_goods: MerchantGoodsRow }
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A merchant has more goods than the lists know. */
    own_goods_added: void
  }
}
