import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { text: undefined }
}

export default defineKind<'text'>({ types: { 1: '' }, showsText: 'everywhere', canCopy: true, canAnswer: true, canWithdraw: true })
