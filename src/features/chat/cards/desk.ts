import { inject, provide, shallowRef } from 'vue'
import type { InjectionKey, ShallowRef } from 'vue'
import type { CardAction, Viewer } from '@/domain/cards/actions'
import type { SupplyCard } from '@/domain/cards/card'
import type { CardKind } from '@/domain/cards/kinds'
import type { Room } from '../room'

/** What somebody wants to do with a card, or with a new one. */
export type Wish =
  | { action: CardAction, card: SupplyCard }
  | { action: 'publish', kind: CardKind }

/** The last wish. What fulfils it comes with the first one, so that a chat without cards doesn't wait for it. */
type Desk = ShallowRef<Wish | undefined>

const key: InjectionKey<Desk> = Symbol('desk')

export function provideDesk(): Desk {
  const desk = shallowRef<Wish>()
  provide(key, desk)
  return desk
}

export const useDesk = () => inject(key)!

export const viewerIn = ({ me, removal, chat }: Room): Viewer => ({ id: me.id, isRemoved: removal !== '', isPrivate: chat.kind !== 'group' })
