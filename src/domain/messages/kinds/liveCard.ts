import { cardKinds, kinds } from '@/domain/cards/kinds'
import { readLivePayload, revisionOf } from '@/domain/cards/layers'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** An inquiry, a purchase, a product or the like that its owner can change and close: the card as one record. */
    liveCard: Fields
  }
}

export default defineKind<'liveCard'>({
  types: Object.fromEntries(cardKinds.map(kind => [kinds[kind].message, `[${kinds[kind].title}]`])),
  read: readLivePayload,
  revision: revisionOf,
  body: () => import('../bodies/CardBody.vue'),
  canWithdraw: true,
})
