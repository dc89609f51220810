import { addToCart, changeCartLine, getCart } from '@/api/cart'
import type { NewCartLine } from '@/api/cart'
import { createOperation } from '@/session/operation'

const readLines = async () => (await getCart()).data.valid.flatMap(({ list }) => list)

type Choice = Omit<NewCartLine, 'is_new'>

/** How many of a variant are in the cart. */
export const countInCart = async ({ product_id, unique }: Choice) =>
  (await readLines()).find(line => line.product_id === product_id && line.productAttr.unique === unique)?.cart_num ?? 0

/** More of it comes to what was there `before`. */
export const adding = createOperation('cart', {
  send: async ({ before: _, ...choice }: Choice & { before: number }) => Boolean(await addToCart({ ...choice, is_new: 0 })),
  find: async ({ before, ...choice }) => await countInCart(choice) >= before + choice.cart_num || undefined,
  about: ({ unique }) => unique,
  where: '购物车',
})

/** Two lines may become one, which mustn't happen to the sum again. */
export const changingVariant = createOperation('cart_variant', {
  send: async ({ cart_id, ...change }: { cart_id: number, unique: string, cart_num: number }) => (await changeCartLine(cart_id, change)).data.cart_id,
  find: async ({ cart_id, unique, cart_num }) => (await readLines()).find(line => line.cart_id === cart_id && line.productAttr.unique === unique && line.cart_num >= cart_num)?.cart_id,
  about: ({ cart_id }) => cart_id,
  where: '购物车',
})
