import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** Something from the mall; the content is its id. */
    goods: undefined
  }
}

export default defineKind<'goods'>({ types: { 4: '[商品]', 7: '[预售商品]', 8: '[拼团商品]' }, canWithdraw: true })
