import { keepPendingFile } from '@/platform/pendingFiles'

/** Drafts contain it, so it can't be changed. */
const PENDING_PREFIX = 'waiting:'

/** Address of a file that hasn't been uploaded yet. `PendingFile` uploads it and replaces the address in the form. */
export const toPendingAddress = (file: File) => PENDING_PREFIX + keepPendingFile(file)

export const isPendingAddress = (address: string) => address.startsWith(PENDING_PREFIX)

/** The file's name on the phone. */
export const getPendingFileName = (address: string) => address.slice(PENDING_PREFIX.length)

/** Addresses of pending files in the description and the video. The user may leave the page before they are uploaded. */
export const findPendingAddresses = ({ content, film = '' }: { content: string, film?: string }) =>
  [...Array.from(content.matchAll(/<img src="([^"]+)"/g), ([, address]) => address!), film].filter(isPendingAddress)
