import { readCardVersion } from '@/api/supplyCard'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { Fields } from '@/domain/fields'
import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** An inquiry, a purchase or a product that stays as it was sent, as it came. Only the offers on it grow. */
    supplyCard: Fields
  }
}

export default defineKind<'supplyCard'>({
  types: Object.fromEntries(cardKinds.flatMap((kind) => {
    const { older, title } = kinds[kind]
    return older ? [[older.message, `[${title}]`]] : []
  })),
  read: source => source,
  revision: ({ msn }) => readCardVersion(msn)?.quote_count ?? 0,
  body: () => import('../bodies/CardBody.vue'),
  canAnswer: true,
  canWithdraw: true,
})
