/**
 * A phone changes hands: somebody signs out, and somebody else signs in. What the former person had begun ends where it
 * waits, so that none of its later steps happens in the next one's name. Whatever can take long is awaited through here.
 */
let hands = 0

export const changeHands = () => { hands += 1 }

/** Answers a function that tells whether the phone is still in the same hands. */
export function holdOn() {
  const mine = hands
  return () => mine === hands
}

/** Settles like the work, or fails without a word when the phone has changed hands meanwhile. */
export async function inSameHands<Answer>(work: Promise<Answer>): Promise<Answer> {
  const isSame = holdOn()
  const end = await work.then(answer => () => answer, (error: unknown) => () => { throw error })
  if (!isSame()) throw { staleAuthSession: true, message: '', msg: '' }
  return end()
}

export const wait = (ms: number) => inSameHands(new Promise<void>((resolve) => { setTimeout(resolve, ms) }))
