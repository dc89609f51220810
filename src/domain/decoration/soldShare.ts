/** Which part of a sale's goods is gone, from 0 to 1. */
export const soldShare = (sales: number, stock: number) => stock <= 0 ? 1 : sales / (sales + stock)
