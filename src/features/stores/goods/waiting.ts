import { keepPendingFile } from '@/platform/pendingFiles'

const WAITING = 'waiting:'

/** Address of a file that hasn't been uploaded yet. `WaitingFile` uploads it and replaces the address in the form. */
export const toWaiting = (file: File) => WAITING + keepPendingFile(file)

export const isWaiting = (address: string) => address.startsWith(WAITING)

/** The file's name on the phone. */
export const keptName = (address: string) => address.slice(WAITING.length)

/** Pending files of the description and the video. The user may leave their page before they are uploaded. */
export const findWaiting = ({ content, film = '' }: { content: string, film?: string }) =>
  [...[...content.matchAll(/<img src="([^"]+)"/g)].map(([, address]) => address!), film].filter(isWaiting)
