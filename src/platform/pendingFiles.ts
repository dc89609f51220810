import { createUuid } from './uuid'
import { withPluginTimeout } from './withPluginTimeout'

/**
 * Files that exist nowhere else yet, such as photos before their upload. They survive a restart, because phones may end the app when
 * the camera needs the memory. They are removed when the user signs out or changes.
 */
const RUN = createUuid()
const SHELF = 'files'

/** Bytes. A larger video would take too much memory, so it isn't kept. */
const MAX_FILE_BYTES = 64 * 1024 * 1024

/** The content is stored instead of the file, because iPhones sometimes lose stored files. */
interface Kept {
  bytes: ArrayBuffer
  name: string
  type: string
}

/** The files of this run, for phones that can't store any. */
const held = new Map<string, File>()
let last = 0

/** Returns the name under which `readFile` finds the file. */
export function keepPendingFile(file: File) {
  const name = `${RUN} ${++last}`
  held.set(name, file)
  if (file.size <= MAX_FILE_BYTES) void store(name, file)
  return name
}

async function store(name: string, file: File) {
  const kept: Kept = { bytes: await file.arrayBuffer(), name: file.name, type: file.type }
  if (held.has(name)) await use('readwrite', shelf => shelf.put(kept, name)) // it may already be uploaded
}

export async function readFile(name: string) {
  const kept = held.has(name) ? undefined : await use('readonly', shelf => shelf.get(name) as IDBRequest<Kept | undefined>)
  if (kept) held.set(name, new File([kept.bytes], kept.name, { type: kept.type }))
  return held.get(name)
}

/** Whether this run of the app has the file in memory. */
export const isInHand = (name: string) => held.has(name)

export function dropFile(name: string) {
  held.delete(name)
  void use('readwrite', shelf => shelf.delete(name))
}

/** Removes stored files that nobody needs any more. Keeps those of this run, unless `all` is set. */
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

/** Returns nothing if the browser has no IndexedDB, or it fails or doesn't respond. */
async function use<Answer>(mode: IDBTransactionMode, ask: (shelf: IDBObjectStore) => IDBRequest<Answer>) {
  const database = globalThis.indexedDB && await withPluginTimeout(open())
  if (!database) return undefined
  return new Promise<Answer | undefined>((resolve) => {
    const transaction = database.transaction(SHELF, mode)
    const asked = ask(transaction.objectStore(SHELF))
    transaction.oncomplete = () => resolve(asked.result)
    transaction.onabort = () => resolve(undefined)
    database.close() // takes effect after the transaction
  })
}
