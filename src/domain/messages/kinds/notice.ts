import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /**
     * A system message. The server gives it the type of a text (1) and marks it with `is_system`, so `previewTexts`
     * lists no type.
     */
    notice: NoData
  }
}

export default defineKind<'notice'>({ previewTexts: {}, showsText: 'everywhere' })
