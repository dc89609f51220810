import { dropFilesExcept } from './fileShelf'

/**
 * A phone changes hands: somebody signs out, and somebody else signs in. What the former person had begun ends then and
 * there, so that none of its later steps happens in the next one's name, or keeps them waiting. Whatever can take long
 * is awaited through here.
 */
let hands = 0
const endings = new Set<() => void>()

export function changeHands() {
  hands += 1
  void dropFilesExcept([], true)
  const former = [...endings]
  setTimeout(() => { for (const end of former) end() }) // first the former person's pages close, or they would begin anew
}

/** Answers a function that tells whether the phone is still in the same hands. */
export function holdOn() {
  const mine = hands
  return () => mine === hands
}

/** Settles like the work, or fails without a word as soon as the phone has changed hands. */
export function inSameHands<Answer>(work: Promise<Answer>): Promise<Answer> {
  const isSame = holdOn()
  return new Promise((resolve, reject) => {
    const end = () => {
      endings.delete(end)
      reject({ staleAuthSession: true, message: '', msg: '' })
    }
    const settle = (how: () => void) => {
      if (!isSame()) return end()
      endings.delete(end)
      how()
    }
    endings.add(end)
    work.then(answer => settle(() => resolve(answer)), (error: unknown) => settle(() => reject(error)))
  })
}

export const wait = (ms: number) => inSameHands(new Promise<void>((resolve) => { setTimeout(resolve, ms) }))
