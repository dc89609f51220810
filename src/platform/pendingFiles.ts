import { createUuid } from './uuid'
import { withPluginTimeout } from './withPluginTimeout'

/**
 * Files that exist nowhere else yet, such as photos before their upload. They survive a restart, because phones may end
 * the app when the camera needs the memory. They are removed when the user signs out or changes.
 */

/** Part of each file's name, so that files of different runs of the app never have the same name. */
const RUN_ID = createUuid()
const STORE_NAME = 'files'

/** Bytes. A larger video would take too much memory, so it isn't stored. */
const MAX_FILE_BYTES = 64 * 1024 * 1024

/** The content is stored instead of the file, because iPhones sometimes lose stored files. */
interface StoredFile {
  bytes: ArrayBuffer
  name: string
  type: string
}

/** The files of this run of the app, for phones that can't store any. */
const filesInMemory = new Map<string, File>()
let lastNumber = 0

/** Returns the name under which `loadPendingFile` finds the file. */
export function keepPendingFile(file: File) {
  const name = `${RUN_ID} ${++lastNumber}`
  filesInMemory.set(name, file)
  if (file.size <= MAX_FILE_BYTES) void storeFile(name, file)
  return name
}

async function storeFile(name: string, file: File) {
  const stored: StoredFile = { bytes: await file.arrayBuffer(), name: file.name, type: file.type }
  // It may have been uploaded and deleted meanwhile.
  if (filesInMemory.has(name)) await runRequest('readwrite', objectStore => objectStore.put(stored, name))
}

export async function loadPendingFile(name: string) {
  const knownFile = filesInMemory.get(name)
  if (knownFile) return knownFile
  const stored = await runRequest<StoredFile | undefined>('readonly', objectStore => objectStore.get(name))
  if (!stored) return undefined
  const file = new File([stored.bytes], stored.name, { type: stored.type })
  filesInMemory.set(name, file)
  return file
}

/** Whether this run of the app has the file in memory. */
export const isInMemory = (name: string) => filesInMemory.has(name)

export function deletePendingFile(name: string) {
  filesInMemory.delete(name)
  void runRequest('readwrite', objectStore => objectStore.delete(name))
}

/** Deletes all stored files but these. Also keeps the files of this run, unless `includesMemory` is set. */
export async function deletePendingFilesExcept(names: readonly string[], includesMemory = false) {
  if (includesMemory) filesInMemory.clear()
  for (const name of (await runRequest('readonly', objectStore => objectStore.getAllKeys())) ?? []) {
    if (!names.includes(String(name)) && !filesInMemory.has(String(name))) deletePendingFile(String(name))
  }
}

function openDatabase() {
  return new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('orvane')
    request.onupgradeneeded = () => {
      request.result.createObjectStore(STORE_NAME)
    }
    request.onerror = () => reject(request.error)
    request.onsuccess = () => resolve(request.result)
  })
}

/** Returns nothing if the browser has no IndexedDB, or it fails or doesn't reply. */
async function runRequest<Result>(
  mode: IDBTransactionMode,
  createRequest: (objectStore: IDBObjectStore) => IDBRequest<Result>,
) {
  // A broken database may never reply, like a plug-in.
  const database = globalThis.indexedDB && (await withPluginTimeout(openDatabase()))
  if (!database) return undefined
  return new Promise<Result | undefined>(resolve => {
    const transaction = database.transaction(STORE_NAME, mode)
    const request = createRequest(transaction.objectStore(STORE_NAME))
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => resolve(undefined)
    database.close() // takes effect after the transaction
  })
}
