import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    text: NoData
  }
}

/** Message type 1. Previews show the text itself. */
export default defineKind<'text'>({
  previewTexts: { 1: '' },
  showsText: 'everywhere',
  canCopy: true,
  canBeQuoted: true,
  canWithdraw: true,
})
