/** The sold share of a sale's goods, from 0 to 1. `stock` is the number of pieces that are left. */
export const getSoldShare = (sales: number, stock: number) => (stock <= 0 ? 1 : sales / (sales + stock))
