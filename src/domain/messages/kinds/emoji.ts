import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { emoji: undefined }
}

/** One large emoji; its content names it. */
export default defineKind<'emoji'>({ types: { 2: '[表情]' }, body: () => import('../bodies/EmojiBody.vue'), canWithdraw: true })
