/** Blocks that are meant for the app's own designed pages. Shops leave them out. */
export const blocksHiddenInShops = [
  'HomeGroupEntryBanner',
  'HomeGroupQrModal',
  'HomeOrderHallEntry',
  'follow',
  'homeComb',
  'hotRanking',
  'plantList',
  'shopList',
]

/**
 * The merchant's preview has its own search box. It also leaves out tabs (`tabNav`, `promotionList`), customer service
 * and the platform's announcements (`news`).
 */
export const blocksHiddenInPreview = [
  ...blocksHiddenInShops,
  'customerService',
  'headerSerch',
  'news',
  'promotionList',
  'tabNav',
]
