import { addToCart, getCart } from '@/api/cart'
import type { NewCartLine } from '@/api/cart'
import { createIdempotentCall } from '@/session/createIdempotentCall'

type Choice = Omit<NewCartLine, 'is_new'>

/** Quantity of a variant in the cart. */
async function countInCart({ product_id, unique }: Choice) {
  const lines = (await getCart()).data.valid.flatMap(({ list }) => list)
  return (
    lines.find(line => String(line.product_id) === String(product_id) && line.productAttr.unique === unique)
      ?.cart_num ?? 0
  )
}

/** Adds a product to the cart. Returns only `true`, because after a lost reply nobody knows the reply's data. */
export const cartCall = createIdempotentCall('cart', {
  send: async (choice: Choice) => Boolean(await addToCart({ ...choice, is_new: 0 /* stays in the cart */ })),
  /**
   * Cart lines keep their id when the quantity grows. So the quantity serves as the id: if it has changed, and isn't
   * lower than what was added, the request has succeeded.
   */
  existingIds: async choice => [await countInCart(choice)],
  async find(choice, isNew) {
    const count = await countInCart(choice)
    return (count >= choice.cart_num && isNew(count)) || undefined
  },
  scope: ({ unique }) => unique,
  resultPage: '购物车',
  askBeforeRepeating: ({ cart_num }) => `把${cart_num}件加入购物车`,
})
