import { readCardVersion } from '@/api/supplyCard'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /**
     * A legacy supply card, which can't be edited; only its number of quotes changes. Its data is the whole message
     * record.
     */
    legacyCard: Fields
  }
}

export default defineKind<'legacyCard'>({
  previewTexts: Object.fromEntries(
    cardKinds.flatMap(cardKind => {
      const { legacy, title } = kinds[cardKind]
      return legacy ? [[legacy.messageType, `[${title}]`]] : []
    }),
  ),
  read: source => source,
  revision: ({ msn }) => readCardVersion(msn)?.quote_count ?? 0,
  body: () => import('../bodies/CardBody.vue'),
  canBeQuoted: true,
  canWithdraw: true,
})
