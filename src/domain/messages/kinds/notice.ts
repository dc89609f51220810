import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A system message. It has the same type as a text. */
    notice: undefined
  }
}

export default defineKind<'notice'>({ previewTexts: {}, showsText: 'everywhere' })
