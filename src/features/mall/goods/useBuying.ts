import { addToCart, buyBundle, getCartCount } from '@/api/cart'
import type { NewCartLine } from '@/api/cart'
import { toast } from '@/platform/feedback'
import { onPageShow, openPage } from '@/platform/pages'
import { createUuid } from '@/platform/uuid'
import { usePart } from '@/screen/usePart'
import { useTask } from '@/screen/useTask'
import { useAppStore } from '@/session/store'

type Choice = Omit<NewCartLine, 'operation_id' | 'is_new'>

/** A tap on the same thing after a lost answer is the same operation: the server does it once. */
function useOperation() {
  let last = { what: '', id: '' }
  return {
    idOf(choice: unknown) {
      const what = JSON.stringify(choice)
      if (last.what !== what) last = { what, id: createUuid() }
      return last.id
    },
    done: () => { last = { what: '', id: '' } },
  }
}

/** Puts a product into the cart, or takes it to the checkout at once. `done` runs when the server has it. */
export function useBuying(done: () => void) {
  const store = useAppStore()
  const operation = useOperation()
  const cart = usePart(async () => (await getCartCount()).data.count)
  onPageShow(() => store.isLogin ? cart.load() : cart.clear())

  const add = useTask(async (choice: Choice) => {
    await addToCart({ ...choice, is_new: 0, operation_id: operation.idOf([0, choice]) })
    operation.done()
    toast('已加入购物车', 'success')
    done()
    void cart.load()
  }, '加入购物车失败，请重试')

  const checkout = (ids: number[]) => {
    operation.done()
    done()
    void openPage('/pages/users/order_confirm/index', { cartId: ids.join(',') })
  }

  const buy = useTask(async (choice: Choice) => {
    const { data } = await addToCart({ ...choice, is_new: 1, operation_id: operation.idOf([1, choice]) })
    checkout([data.cart_id])
  }, '暂时无法购买，请重试')

  const buyTogether = useTask(async (bundle: { discount_id: number, products: { product_id: number, unique: string }[] }) => {
    const { data } = await buyBundle({ ...bundle, operation_id: operation.idOf(bundle) })
    checkout(data.cart_id)
  }, '暂时无法购买，请重试')

  return { cart, add, buy, buyTogether }
}
