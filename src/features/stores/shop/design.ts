/** Blocks of the app's own tabs, which a shop's front doesn't show. */
export const foreignBlocks = ['HomeGroupEntryBanner', 'HomeGroupQrModal', 'HomeOrderHallEntry', 'follow', 'homeComb', 'hotRanking', 'plantList', 'shopList']

/** The merchant's preview has a head of its own, and shows only what the shop itself looks like. */
export const leftOutOfPreview = [...foreignBlocks, 'customerService', 'headerSerch', 'news', 'promotionList', 'tabNav']
