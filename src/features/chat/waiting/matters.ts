import { inject, provide, shallowReactive } from 'vue'
import type { InjectionKey } from 'vue'

/** What a chat was opened about, as a message would have it. */
export interface Matter {
  readonly type: number
  readonly content: string
}

interface Matters {
  all: readonly Matter[]
  /** Answers whether it went out. If not, it stays. */
  send: (matter: Matter) => boolean
  drop: (matter: Matter) => void
}

const key: InjectionKey<Matters> = Symbol('matters')

export function provideMatters(all: readonly Matter[], send: (matter: Matter) => boolean) {
  const matters: Matters = shallowReactive({
    all,
    send(matter: Matter) {
      const isSent = send(matter)
      if (isSent) matters.drop(matter)
      return isSent
    },
    drop(matter: Matter) { matters.all = matters.all.filter(other => other !== matter) },
  })
  provide(key, matters)
  return matters
}

export const useMatters = () => inject(key)!
