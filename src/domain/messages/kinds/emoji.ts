import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { emoji: undefined }
}

/** A single large emoji (message type 2). The content is its key. */
export default defineKind<'emoji'>({ previewTexts: { 2: '[表情]' }, body: () => import('../bodies/EmojiBody.vue'), canWithdraw: true })
