import { holdOn } from '@/platform/hands'
import { isOnline } from '@/platform/network'
import { isLoginFailure, isRefusal } from '@/session/errors'
import { answerFailure } from './answerFailure'
import { asMember } from './asMember'

interface Turn {
  show: () => unknown
  showBack: () => unknown
  send: () => Promise<unknown>
}

const turning = new Set<string>()

/**
 * A heart, a star, a switch: it turns under the finger, one at a time for each key. When the server refuses, or there is no
 * network, it turns back, and the person reads why. When only the answer was lost, what they wanted stays.
 */
export const turn = (key: string, { show, showBack, send }: Turn) => asMember(async () => {
  if (turning.has(key)) return
  turning.add(key)
  const isSamePerson = holdOn()
  show()
  try {
    await send()
  } catch (error) {
    const isUndone = isRefusal(error) || isLoginFailure(error) || !await isOnline()
    if (!isUndone || !isSamePerson()) return
    showBack()
    await answerFailure(error)
  } finally {
    turning.delete(key)
  }
})

interface Heart {
  liked: boolean
  likes: number
}

/** A heart with its count. */
export const turnHeart = (key: string, { liked, likes }: Heart, { show, send }: { show: (now: Heart) => unknown, send: (liked: boolean) => Promise<unknown> }) => turn(key, {
  show: () => show({ liked: !liked, likes: Math.max(0, likes + (liked ? -1 : 1)) }),
  showBack: () => show({ liked, likes }),
  send: () => send(!liked),
})
