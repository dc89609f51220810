import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A quote for a card, as a text from the server. Its message type is 11. */
    quotation: NoData
  }
}

export default defineKind<'quotation'>({
  previewTexts: { 11: '[报价信息]' },
  showsText: 'in the room',
  canCopy: true,
  canWithdraw: true,
})
