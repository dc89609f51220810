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

declare module '@/screen/changes' {
  interface ChangingRecords {
    // Two types, because goods and wishes can have the same ids.
    tradeGoods: TradeListing
    tradeWish: TradeListing
  }
}

/** The differences between the two kinds of listings: second-hand goods for sale, and wishes to buy some. */
export const tradeKinds = {
  goods: {
    // What the server and links call this kind.
    pkType: 1,
    typ: 0,
    cardType: 1,
    collectId: 'product_id',
    shareType: 'goods',
    ownType: 'product',
    recordType: 'tradeGoods',

    detailPage: '/pages/trade/goodsdetail/index',
    formPage: '/pages/trade/goods/index',
    publishedPage: '/pages/trade/goodssuccess/index',

    priceLabel: '价格',
    typeLabel: '出售',
    urgentLabel: '急售',
    ownerLabel: '卖家',
    aboutTitle: '商品信息',
    relatedTitle: '相关商品',
    manageTitle: '发布管理',

    getList: getProductList,
    getDetail: getGoodsDetail,
    getRelated: getGoodsDetailRecommad,
    getOwnDetail: myGoodsDetail,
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
    recordType: 'tradeWish',

    detailPage: '/pages/trade/buydetail/index',
    formPage: '/pages/trade/buy/index',
    publishedPage: '/pages/trade/buysuccess/index',

    priceLabel: '预算',
    typeLabel: '求购',
    urgentLabel: '急购',
    ownerLabel: '买家',
    aboutTitle: '求购信息',
    relatedTitle: '相关求购',
    manageTitle: '求购管理',

    getList: getWantList,
    getDetail: getBuyDetail,
    getRelated: getBuyDetailRecommad,
    getOwnDetail: myBuyDetail,
    getOwnList: getWantListManagement,
    save: saveBuy,
    setStatus: updateWantStatus,
    remove: deleteWant,
  },
} as const

export type TradeKind = keyof typeof tradeKinds

/** Sellers are shown wishes, and buyers goods. */
export const otherKind = (kind: TradeKind): TradeKind => kind === 'goods' ? 'wish' : 'goods'
