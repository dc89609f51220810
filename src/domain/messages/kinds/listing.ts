import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A second-hand offer or wish; the content is its card. */
    listing: undefined
  }
}

export default defineKind<'listing'>({ types: { 9: '[发布商品]', 10: '[发布求购]' }, canWithdraw: true })
