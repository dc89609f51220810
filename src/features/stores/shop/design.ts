/** Blocks of designed pages that only the app's home and mall tabs show. Shops leave them out. */
export const homeAndMallBlocks = ['HomeGroupEntryBanner', 'HomeGroupQrModal', 'HomeOrderHallEntry', 'follow', 'homeComb', 'hotRanking', 'plantList', 'shopList']

/** The merchant's preview has its own header, so it also leaves out blocks for search, tabs and customer service. */
export const blocksHiddenInPreview = [...homeAndMallBlocks, 'customerService', 'headerSerch', 'news', 'promotionList', 'tabNav']
