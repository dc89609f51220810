/*
 * Describes both kinds of listings in two entries with the same keys: codes, page addresses,
 * labels and API functions. Code that holds a `TradeKind` can look up what it needs instead of
 * branching. The codes aren't interchangeable: goods are 1 as `pkType` but 0 as `typ`, and 1 as
 * `typ` means a wish.
 */
import {
  deleteProduct,
  deleteWant,
  getBuyDetail,
  getBuyDetailRecommad,
  getGoodsDetail,
  getGoodsDetailRecommad,
  getProductList,
  getProductListManagement,
  getWantList,
  getWantListManagement,
  myBuyDetail,
  myGoodsDetail,
  saveBuy,
  saveGoods,
  updateProductStatus,
  updateWantStatus,
} from '@/api/trade'
import type { TradeListing } from '@/api/trade'

/**
 * Merges two entries into the interface of the other module, for the type checker only. Their
 * names have to match the `record` values below, which `as const` keeps as literal types instead
 * of plain strings.
 */
declare module '@/screen/changes' {
  interface ChangingRecords {
    /** Identified by the id. Goods and wishes can have the same ids. */
    tradeGoods: TradeListing
    tradeWish: TradeListing
  }
}

/** All differences between second-hand goods and wishes, which share their record and card. */
export const tradeKinds = {
  goods: {
    /** The kind's codes in various requests, links and cards. */
    pkType: 1,
    typ: 0,
    cardType: 1,
    collectId: 'product_id',
    shareType: 'goods',
    ownType: 'product',
    record: 'tradeGoods',

    detail: '/pages/trade/goodsdetail/index',
    form: '/pages/trade/goods/index',
    published: '/pages/trade/goodssuccess/index',

    price: '价格',
    mark: '出售',
    urgent: '急售',
    owner: '卖家',
    about: '商品信息',
    related: '相关商品',
    manage: '发布管理',

    getList: getProductList,
    getDetail: getGoodsDetail,
    getRelated: getGoodsDetailRecommad,
    getOwn: myGoodsDetail,
    getOwnList: getProductListManagement,
    save: saveGoods,
    setStatus: updateProductStatus,
    remove: deleteProduct,
  },
  wish: {
    pkType: 2,
    typ: 1,
    cardType: 2,
    collectId: 'wantto_buy_id',
    shareType: 'buys',
    ownType: 'want',
    record: 'tradeWish',

    detail: '/pages/trade/buydetail/index',
    form: '/pages/trade/buy/index',
    published: '/pages/trade/buysuccess/index',

    price: '预算',
    mark: '求购',
    urgent: '急购',
    owner: '买家',
    about: '求购信息',
    related: '相关求购',
    manage: '求购管理',

    getList: getWantList,
    getDetail: getBuyDetail,
    getRelated: getBuyDetailRecommad,
    getOwn: myBuyDetail,
    getOwnList: getWantListManagement,
    save: saveBuy,
    setStatus: updateWantStatus,
    remove: deleteWant,
  },
} as const

/**
 * Follows the keys of `tradeKinds`, so a new entry widens it. `otherKind` would then still
 * compile, but answer 'goods' for the new kind.
 */
export type TradeKind = keyof typeof tradeKinds

/** Sellers are shown wishes, and buyers goods. */
export const otherKind = (kind: TradeKind): TradeKind => kind === 'goods' ? 'wish' : 'goods'
