/** Blocks for the app's own tabs. Shops don't show them. */
export const foreignBlocks = ['HomeGroupEntryBanner', 'HomeGroupQrModal', 'HomeOrderHallEntry', 'follow', 'homeComb', 'hotRanking', 'plantList', 'shopList']

/** The merchant's preview has its own head and only shows the shop's design. */
export const leftOutOfPreview = [...foreignBlocks, 'customerService', 'headerSerch', 'news', 'promotionList', 'tabNav']
