/** Blocks of a page design that only the app's own tabs show. Shops leave them out. */
export const appOnlyBlocks = ['HomeGroupEntryBanner', 'HomeGroupQrModal', 'HomeOrderHallEntry', 'follow', 'homeComb', 'hotRanking', 'plantList', 'shopList']

/** The merchant's preview has its own head and only shows the shop's design. */
export const blocksHiddenInPreview = [...appOnlyBlocks, 'customerService', 'headerSerch', 'news', 'promotionList', 'tabNav']
