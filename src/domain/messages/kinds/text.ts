import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { text: undefined }
}

export default defineKind<'text'>({ previewTexts: { 1: '' }, showsText: 'everywhere', canCopy: true, canBeQuoted: true, canWithdraw: true })
