import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id } from './parameters'

/** Something in the cart. Money is in yuan, as a text. */
export interface CartLine {
  cart_id: number
  product_id: number
  cart_num: number
  /** Fewer, or more, can't be bought now. */
  numSub: boolean
  numAdd: boolean
  product: {
    product_id: number
    product_type: number
    activity_id: number
    image: string
    store_name: string
    /** How many one order takes; 0 is no limit. */
    once_min_count: number
    once_max_count: number
  }
  productAttr: {
    unique: string
    image: string
    /** The chosen values, one after the other. */
    sku: string
    price: string
    stock: number
    /** The price is the one for members of the mall. */
    show_svip_price: boolean
  }
}

export interface CartGroup {
  mer_id: number
  mer_name: string
  /** How many coupons the shop offers. */
  hasCoupon: number
  list: CartLine[]
}

/** What can no longer be bought. */
export interface CartInvalidLine {
  cart_id: number
  product_id: number
  /** Missing when it is gone altogether. */
  product?: { image: string, store_name: string }
  productAttr?: { image: string }
}

export interface CartList {
  valid: CartGroup[]
  invalid: CartInvalidLine[]
}

export interface NewCartLine {
  product_id: number
  unique: string
  cart_num: number
  /** 1 buys at once: the line goes to the checkout, and not into the cart. */
  is_new: 0 | 1
  /** The group to join; 0 begins one. */
  team_id?: number
}

export const getCart = () => HttpClient.get<CartList>('cart/lst')
export const getCartCount = () => HttpClient.get<{ count: number }>('cart/count')
export const addToCart = (line: NewCartLine) => HttpClient.post<{ cart_id: number }>('cart/add', line)

/** Puts a bundle's products into lines for the checkout. */
export const buyBundle = (bundle: { discount_id: number, products: { product_id: number, unique: string }[] }) =>
  HttpClient.post<{ cart_id: number[] }>('cart/bundle', bundle)

/** Another number, or another variant. */
export const changeCartLine = (cartId: Id, change: { cart_num?: number, unique?: string }) =>
  HttpClient.post<CartLine>(path`cart/change/${cartId}`, change)

export const removeFromCart = (cartIds: Id[]) => HttpClient.post('cart/delete', { cart_id: cartIds })
