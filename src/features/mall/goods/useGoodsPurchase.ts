import { addToCart, buyBundle, getCartCount } from '@/api/cart'
import type { NewCartLine } from '@/api/cart'
import { toast } from '@/platform/feedback'
import { onPageShow, openPage, topPage, usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'
import { useAppStore } from '@/session/store'
import { cartCall } from '../cart/cartCall'

type Choice = Omit<NewCartLine, 'is_new'>

/** Adds a product to the cart, or opens the checkout at once. `onSuccess` runs when the server has confirmed it. */
export function useGoodsPurchase(onSuccess: () => void) {
  const store = useAppStore()
  const page = usePage()
  const cart = useLoad(getCartCount, { lazy: true })
  onPageShow(() => (store.isLogin ? cart.reload({ silent: true }) : cart.clear()))

  const add = useTask(async (choice: Choice) => {
    await cartCall.run(choice)
    toast('已加入购物车', 'success')
    onSuccess()
    void cart.reload({ silent: true })
  }, '加入购物车失败，请重试')

  const openCheckout = (cartIds: number[]) => {
    onSuccess()
    if (topPage() === page) void openPage('/pages/users/order_confirm/index', { cartId: cartIds.join(',') })
  }

  const buy = useTask(async (choice: Choice) => {
    const { data } = await addToCart({ ...choice, is_new: 1 }) // bought at once, without appearing in the cart
    openCheckout([data.cart_id])
  }, '购买失败，请重试')

  const buyBundleTask = useTask(
    async (bundle: { discount_id: number; products: { product_id: number; unique: string }[] }) => {
      const { data } = await buyBundle(bundle)
      openCheckout(data.cart_id) // a list, with an id for each product
    },
    '购买失败，请重试',
  )

  return { cart, add, buy, buyBundleTask }
}
