import { keepPendingFile } from '@/platform/pendingFiles'

/** Stored drafts contain this prefix, so it can't be changed. */
const PENDING_PREFIX = 'waiting:'

/** Placeholder URL of a file that hasn't been uploaded yet. `PendingFile` uploads the file and replaces the URL in the form. */
export const toPendingUrl = (file: File) => PENDING_PREFIX + keepPendingFile(file)

export const isPendingUrl = (url: string) => url.startsWith(PENDING_PREFIX)

/** The file's name on the phone. */
export const getPendingFileName = (pendingUrl: string) => pendingUrl.slice(PENDING_PREFIX.length)

/** Placeholders of files that still have to be uploaded, in a product's description (`content`) and its video (`film`). */
export const findPendingUrls = ({ content, film = '' }: { content: string, film?: string }) =>
  [...Array.from(content.matchAll(/<img src="([^"]+)"/g), ([, url]) => url!), film].filter(isPendingUrl)
