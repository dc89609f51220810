import { readCardVersion } from '@/api/supplyCard'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A supply card of an earlier version, which can't be changed. Only its quotes can. The data is the message. */
    supplyCard: Fields
  }
}

export default defineKind<'supplyCard'>({
  types: Object.fromEntries(cardKinds.flatMap((kind) => {
    const { legacy, title } = kinds[kind]
    return legacy ? [[legacy.messageType, `[${title}]`]] : []
  })),
  read: source => source,
  revision: ({ msn }) => readCardVersion(msn)?.quote_count ?? 0,
  body: () => import('../bodies/CardBody.vue'),
  canAnswer: true,
  canWithdraw: true,
})
