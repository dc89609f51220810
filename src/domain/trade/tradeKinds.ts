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
    // Names of this kind:
    pkType: 1, // in requests about likes and comments
    commentType: 0, // `typ` in the request that writes a comment
    cardType: 1, // in the address of a chat
    collectId: 'product_id', // field with the id in the request that adds it to the favourites
    shareType: 'goods', // in shared links
    ownType: 'product', // in the address of the page with the user's own listings
    recordType: 'tradeGoods', // in `announceChange`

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
    commentType: 1,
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

/** The kind that the owner of a listing looks for: sellers are shown wishes, and buyers goods. */
export const getOppositeKind = (kind: TradeKind): TradeKind => (kind === 'goods' ? 'wish' : 'goods')
