import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A withdrawn message. In groups this is a new message, whose content is the id of the withdrawn one. */
    withdrawn: undefined
  }
}

// `getMessageBodyPreview` has a preview text of its own for this kind.
export default defineKind<'withdrawn'>({ previewTexts: { 100: '' }, showsText: 'everywhere' }) // 100: the message type
