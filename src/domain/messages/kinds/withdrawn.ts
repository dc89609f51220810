import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A withdrawn message. In groups this is a new message, whose content is the id of the withdrawn one. */
    withdrawn: NoData
  }
}

// Chats and `getMessageBodyPreview` have their own texts for this kind.
export default defineKind<'withdrawn'>({ previewTexts: { 100: '' } }) // 100: the message type
