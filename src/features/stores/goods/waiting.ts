import { shelveFile } from '@/platform/fileShelf'

const WAITING = 'waiting:'

/** A picture or a film that is still to arrive has this address in the form: `WaitingFile` shows it, and puts the real one there. */
export const toWaiting = (file: File) => WAITING + shelveFile(file)

export const isWaiting = (address: string) => address.startsWith(WAITING)

/** By which name the phone keeps it. */
export const keptName = (address: string) => address.slice(WAITING.length)

/** Those of the description and the film, which may be left for a while; the other pictures wait on their page. */
export const findWaiting = ({ content, film = '' }: { content: string, film?: string }) =>
  [...[...content.matchAll(/<img src="([^"]+)"/g)].map(([, address]) => address!), film].filter(isWaiting)
