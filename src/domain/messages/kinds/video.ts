import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    video: {
      /** Empty if the message has none. */
      url: string
    }
  }
}

export default defineKind<'video'>({
  previewTexts: { 12: '[视频]' }, // by message type
  read: ({ video_url, msn = '' }) => ({ url: video_url || msn }),
  body: () => import('../bodies/VideoBody.vue'),
  canWithdraw: true,
})
