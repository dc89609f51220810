import { readLivePayload, revisionOf } from '@/domain/cards/layers'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** An inquiry, a purchase or a product that its owner can change and close: the card as one record. */
    liveCard: Fields
  }
}

export default defineKind<'liveCard'>({
  types: { 23: '[询价信息]', 24: '[求购信息]', 25: '[商品信息]' },
  read: readLivePayload,
  revision: revisionOf,
  body: () => import('../bodies/CardBody.vue'),
  canWithdraw: true,
})
