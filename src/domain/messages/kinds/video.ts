import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    video: {
      /** Empty when the message has none. */
      address: string
    }
  }
}

export default defineKind<'video'>({
  types: { 12: '[视频]' },
  read: ({ video_url, msn = '' }) => ({ address: video_url || msn }),
  body: () => import('../bodies/VideoBody.vue'),
  canWithdraw: true,
})
