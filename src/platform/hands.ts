import { dropFilesExcept } from './fileShelf'

/**
 * Ends all pending work when the user changes: after signing out, or when another one signs in. Otherwise its later steps would
 * run in the next user's name, or keep them waiting. Await everything that can take long through `inSameHands`.
 */
let hands = 0
const endings = new Set<() => void>()

export function changeHands() {
  hands += 1
  void dropFilesExcept([], true)
  const former = [...endings]
  setTimeout(() => { for (const end of former) end() }) // the previous user's pages close first, or they would start the same work again
}

/** Returns a function that tells whether the user is still the same. */
export function holdOn() {
  const mine = hands
  return () => mine === hands
}

/** Settles like `work`. When the user changes, rejects at once with an error that shows no message. */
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
