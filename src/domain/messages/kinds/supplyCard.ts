import { readCardVersion } from '@/api/supplyCard'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /**
     * A supply card that its owner can change and close. The data is the whole message record, until the chat replaces
     * it with the changed card.
     */
    supplyCard: Fields
  }
}

export default defineKind<'supplyCard'>({
  previewTexts: Object.fromEntries(
    cardKinds.map(cardKind => [kinds[cardKind].messageType, `[${kinds[cardKind].title}]`]),
  ),
  read: source => source,
  // Only for the message as it arrives: the chat sets the revision of a changed card itself.
  revision: ({ msn }) => readCardVersion(msn)?.entry_revision ?? 0,
  body: () => import('../bodies/CardBody.vue'),
  canWithdraw: true,
})
