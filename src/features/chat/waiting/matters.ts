import { shallowReactive } from 'vue'
import { shareInRoom } from '../shareInRoom'

export const ORDER = 5
export const REFUND = 6

/** The item about which the chat was opened, with the type and content of its message. */
export interface Matter {
  readonly type: number
  readonly content: string
}

interface Matters {
  all: readonly Matter[]
  /** Returns whether it was sent. If not, it stays above the composer. */
  send: (matter: Matter) => boolean
  drop: (matter: Matter) => void
}

function createMatters(all: readonly Matter[], send: (matter: Matter) => boolean) {
  const matters: Matters = shallowReactive({
    all,
    send(matter: Matter) {
      const isSent = send(matter)
      if (isSent) matters.drop(matter)
      return isSent
    },
    drop(matter: Matter) { matters.all = matters.all.filter(other => other !== matter) },
  })
  return matters
}

export const [provideMatters, useMatters] = shareInRoom(createMatters)
