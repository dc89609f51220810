import { keepPendingFile } from '@/platform/pendingFiles'

/** Stored drafts contain this prefix, so it can't be changed. */
const PLACEHOLDER_PREFIX = 'waiting:'

/**
 * Placeholder URL of a file that hasn't been uploaded yet. `PendingFile.vue` uploads the file and replaces the URL in
 * the form.
 */
export const toUploadPlaceholder = (file: File) => PLACEHOLDER_PREFIX + keepPendingFile(file)

export const isUploadPlaceholder = (url: string) => url.startsWith(PLACEHOLDER_PREFIX)

/** The name under which `keepPendingFile` has stored the file. */
export const getPendingFileName = (placeholderUrl: string) => placeholderUrl.slice(PLACEHOLDER_PREFIX.length)

/**
 * Placeholders of files that still have to be uploaded, in a product's description (`content`) and its video (`film`).
 */
export const findUploadPlaceholders = ({ content, film = '' }: { content: string; film?: string }) =>
  [...Array.from(content.matchAll(/<img src="([^"]+)"/g), ([, url]) => url!), film].filter(isUploadPlaceholder)
