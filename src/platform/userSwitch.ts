import { dropFilesExcept } from './pendingFiles'

/**
 * Ends all pending work when the user changes: after signing out, or when another one signs in. Otherwise its later steps would
 * run in the next user's name, or keep them waiting. Await everything that can take long through `abortOnUserSwitch`.
 */
let switches = 0
const endings = new Set<() => void>()

export function announceUserSwitch() {
  switches += 1
  void dropFilesExcept([], true)
  const former = [...endings]
  setTimeout(() => { for (const end of former) end() }) // the previous user's pages close first, or they would start the same work again
}

/** Returns a function that tells whether the user is still the same. */
export function captureUser() {
  const mine = switches
  return () => mine === switches
}

/** Settles like `work`. When the user changes, rejects at once with an error that shows no message. */
export function abortOnUserSwitch<Answer>(work: Promise<Answer>): Promise<Answer> {
  const isSameUser = captureUser()
  return new Promise((resolve, reject) => {
    const end = () => {
      endings.delete(end)
      reject({ staleAuthSession: true, message: '', msg: '' })
    }
    const settle = (how: () => void) => {
      if (!isSameUser()) return end()
      endings.delete(end)
      how()
    }
    endings.add(end)
    work.then(answer => settle(() => resolve(answer)), (error: unknown) => settle(() => reject(error)))
  })
}

export const delay = (ms: number) => abortOnUserSwitch(new Promise<void>((resolve) => { setTimeout(resolve, ms) }))
