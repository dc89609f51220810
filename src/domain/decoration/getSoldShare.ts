/** The sold share of a sale's goods, from 0 to 1. */
export const getSoldShare = (sales: number, stock: number) => stock <= 0 ? 1 : sales / (sales + stock)
