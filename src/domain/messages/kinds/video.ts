import { firstNonEmptyText, isRecord, valuesOf } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    video: {
      /** Empty when the message names none. */
      address: string
    }
  }
}

const addressIn = (value: unknown): string => isRecord(value)
  ? firstNonEmptyText(value.url, value.src, value.path, ...valuesOf(value, 'video_url'))
  : firstNonEmptyText(value)

export default defineKind<'video'>({
  types: { 12: '[视频]' },
  read: source => ({ address: [...valuesOf(source, 'video_url'), source.video, source.msn, source.content].map(addressIn).find(Boolean) ?? '' }),
  body: () => import('../bodies/VideoBody.vue'),
  canWithdraw: true,
})
