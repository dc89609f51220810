import type { MessageRecord } from '@/api/chats'
import { buildSrcset } from '@/platform/buildSrcset'
import { EVICTABLE } from '@/platform/storage'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { readContent } from './content'

/** Limits of the ratio. Longer pictures are cropped in chats. */
const MIN_RATIO = 3 / 7
const MAX_RATIO = 7 / 3

const storedRatios = userStorage('picture_shapes', EVICTABLE)
/** Maximum number of stored pictures. */
const MAX_RATIOS = 500
/** Milliseconds. Many pictures load at once, so their ratios are stored together. */
const SAVE_DELAY = 3000

/** By URL: width divided by height of pictures that the user has seen. Oldest first. */
let ratios = new Map<string, number>()
let ratiosUserId: unknown
let saveTimer: ReturnType<typeof setTimeout> | undefined

function getUserRatios() {
  const { uid } = useAppStore()
  if (ratiosUserId !== uid) ratios = new Map(Object.entries(storedRatios.getRecord<Record<string, number>>() ?? {}))
  ratiosUserId = uid
  return ratios
}

export function setRatio(url: string, width: number, height: number) {
  if (!url || !(width > 0 && height > 0)) return
  const userRatios = getUserRatios()
  userRatios.delete(url)
  userRatios.set(url, Math.min(MAX_RATIO, Math.max(MIN_RATIO, width / height)))
  if (userRatios.size > MAX_RATIOS) userRatios.delete(userRatios.keys().next().value!) // the oldest one
  saveTimer ??= setTimeout(storeRatios, SAVE_DELAY)
}

function storeRatios() {
  saveTimer = undefined
  // These URLs end with the app.
  const permanentRatios = [...getUserRatios()].filter(([url]) => !url.startsWith('blob:'))
  storedRatios.set(Object.fromEntries(permanentRatios))
}

/**
 * Milliseconds between two checks whether the beginning of a picture has arrived, which contains its size. There is no
 * event for that.
 */
const SIZE_CHECK_INTERVAL = 30

/** Finds out a picture's ratio by loading its smallest version. Resolves when loading fails, too. */
export async function loadPictureRatio(url: string) {
  const picture = new Image()
  picture.sizes = '120px'
  picture.srcset = buildSrcset(url) ?? ''
  picture.src = url
  let timer: ReturnType<typeof setInterval> | undefined
  const sizeArrives = new Promise<void>(resolve => {
    timer = setInterval(() => {
      if (picture.naturalWidth) resolve()
    }, SIZE_CHECK_INTERVAL)
  })
  await Promise.race([sizeArrives, picture.decode().catch(() => {})])
  clearInterval(timer)
  setRatio(url, picture.naturalWidth, picture.naturalHeight)
}

/** Maximum time in milliseconds that messages wait for the ratios of their pictures. */
const RATIOS_TIMEOUT = 300
const MAX_LOADED_PICTURES = 8

/** Loads the picture ratios for messages that are about to be shown. Returns undefined when all are known. */
export function loadPictureRatios(messages: readonly MessageRecord[]) {
  const unknownPictures = messages
    .map(readContent)
    .flatMap(({ kind, content }) => (kind === 'picture' && !getUserRatios().has(content) ? content : []))
    .slice(-MAX_LOADED_PICTURES)
  if (!unknownPictures.length) return undefined
  const timeout = new Promise(resolve => setTimeout(resolve, RATIOS_TIMEOUT))
  return Promise.race([Promise.all(unknownPictures.map(loadPictureRatio)), timeout])
}

/** Width divided by height; 1 while unknown. */
export const getRatio = (url: string) => getUserRatios().get(url) ?? 1
