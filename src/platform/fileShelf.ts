import { answerSoon } from './soon'
import { createUuid } from './uuid'

/**
 * Files that are nowhere else yet, such as photographs on their way to the server. They outlive the app: a phone ends it
 * when the camera needs the room, or when somebody sweeps it away. When the phone changes hands they are gone.
 */
const RUN = createUuid()
const SHELF = 'files'

/** In bytes. A longer film would take the phone's memory; who wants to send it again chooses it again. */
const MOST = 64 * 1024 * 1024

/** Not the file itself: iPhones don't always keep those. */
interface Kept {
  bytes: ArrayBuffer
  name: string
  type: string
}

/** Those that this run of the app has had in its hands: a phone that keeps nothing has them at least until it ends. */
const held = new Map<string, File>()
let last = 0

/** Answers under which name it is found again. */
export function shelveFile(file: File) {
  const name = `${RUN} ${++last}`
  held.set(name, file)
  if (file.size <= MOST) void store(name, file)
  return name
}

async function store(name: string, file: File) {
  const kept: Kept = { bytes: await file.arrayBuffer(), name: file.name, type: file.type }
  if (held.has(name)) await use('readwrite', shelf => shelf.put(kept, name)) // it may have arrived already
}

export async function readFile(name: string) {
  const kept = held.has(name) ? undefined : await use('readonly', shelf => shelf.get(name) as IDBRequest<Kept | undefined>)
  if (kept) held.set(name, new File([kept.bytes], kept.name, { type: kept.type }))
  return held.get(name)
}

/** Whether this run of the app takes care of it. */
export const isInHand = (name: string) => held.has(name)

export function dropFile(name: string) {
  held.delete(name)
  void use('readwrite', shelf => shelf.delete(name))
}

/** What nobody asks for any more. Files of this run stay, unless `all` go. */
export async function dropFilesExcept(names: readonly string[], all = false) {
  if (all) held.clear()
  for (const name of await use('readonly', shelf => shelf.getAllKeys()) ?? []) {
    if (!names.includes(String(name)) && !held.has(String(name))) dropFile(String(name))
  }
}

function open() {
  return new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open('orvane')
    opening.onupgradeneeded = () => { opening.result.createObjectStore(SHELF) }
    opening.onerror = () => reject(opening.error)
    opening.onsuccess = () => resolve(opening.result)
  })
}

/** Answers nothing where the browser keeps no files, or doesn't say whether it does. */
async function use<Answer>(mode: IDBTransactionMode, ask: (shelf: IDBObjectStore) => IDBRequest<Answer>) {
  const database = globalThis.indexedDB && await answerSoon(open())
  if (!database) return undefined
  return new Promise<Answer | undefined>((resolve) => {
    const transaction = database.transaction(SHELF, mode)
    const asked = ask(transaction.objectStore(SHELF))
    transaction.oncomplete = () => resolve(asked.result)
    transaction.onabort = () => resolve(undefined)
    database.close() // as soon as it has answered
  })
}
