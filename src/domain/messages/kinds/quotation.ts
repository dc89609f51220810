import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** Somebody's price for a card, in the server's words. */
    quotation: undefined
  }
}

export default defineKind<'quotation'>({ types: { 11: '[报价信息]' }, speaks: 'in the room', canCopy: true, canWithdraw: true })
