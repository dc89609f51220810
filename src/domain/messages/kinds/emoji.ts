import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    emoji: NoData
  }
}

/** A single large emoji (message type 2). The message's content is the emoji's key. */
export default defineKind<'emoji'>({
  previewTexts: { 2: '[表情]' },
  body: () => import('../bodies/EmojiBody.vue'),
  canWithdraw: true,
})
