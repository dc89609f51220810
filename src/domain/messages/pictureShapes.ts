import type { MessageRecord } from '@/api/chats'
import { sizesOf } from '@/platform/pictureSizes'
import { SPARE } from '@/platform/storage'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { readContent } from './content'

/** Limits of the ratio. Longer pictures are cropped in chats. */
const NARROWEST = 3 / 7
const WIDEST = 7 / 3

const storedShapes = userStorage('picture_shapes', SPARE)
const MAX_SHAPES = 500
/** Milliseconds. Many pictures load at once, so their ratios are stored together. */
const SAVE_DELAY = 3000

/** Width divided by height of pictures that the user has seen, oldest first. */
let shapes = new Map<string, number>()
let owner: unknown
let saveTimer: ReturnType<typeof setTimeout> | undefined

function getUserShapes() {
  const { uid } = useAppStore()
  if (owner !== uid) shapes = new Map(Object.entries(storedShapes.getRecord<Record<string, number>>() ?? {}))
  owner = uid
  return shapes
}

export function rememberShape(address: string, width: number, height: number) {
  if (!address || !(width > 0 && height > 0)) return
  const known = getUserShapes()
  known.delete(address)
  known.set(address, Math.min(WIDEST, Math.max(NARROWEST, width / height)))
  if (known.size > MAX_SHAPES) known.delete(known.keys().next().value!)
  saveTimer ??= setTimeout(saveShapes, SAVE_DELAY)
}

function saveShapes() {
  saveTimer = undefined
  const permanent = [...getUserShapes()].filter(([address]) => !address.startsWith('blob:'))
  storedShapes.set(Object.fromEntries(permanent))
}

/** Loads the smallest version of a picture. Resolves when loading fails, too. */
export async function learnShape(address: string) {
  const picture = new Image()
  picture.sizes = '120px'
  picture.srcset = sizesOf(address) ?? ''
  picture.src = address
  await picture.decode().catch(() => {})
  rememberShape(address, picture.naturalWidth, picture.naturalHeight)
}

/** Maximum time in milliseconds that messages wait for the ratios of their pictures. */
const SHAPES_TIMEOUT = 300
const MAX_AT_ONCE = 8

/** Loads the ratios for messages that are about to be shown. Undefined when all are known. */
export function learnShapes(messages: readonly MessageRecord[]) {
  const unknown = messages.map(readContent)
    .flatMap(({ kind, content }) => kind === 'picture' && !getUserShapes().has(content) ? content : [])
    .slice(-MAX_AT_ONCE)
  return unknown.length ? Promise.race([Promise.all(unknown.map(learnShape)), new Promise(resolve => setTimeout(resolve, SHAPES_TIMEOUT))]) : undefined
}

/** A square while unknown. */
export const shapeOf = (address: string) => getUserShapes().get(address) ?? 1
