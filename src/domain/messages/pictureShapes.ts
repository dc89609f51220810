import type { MessageRecord } from '@/api/chats'
import { sizesOf } from '@/platform/pictureSizes'
import { SPARE } from '@/platform/storage'
import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'
import { readContent } from './content'

/** Longer pictures than what a phone's screen shows are cut there. */
const NARROWEST = 3 / 7
const WIDEST = 7 / 3

const kept = personal('picture_shapes', SPARE)
const MOST = 500
/** In ms: pictures come in bunches. */
const PAUSE = 3000

/** Width by height of pictures that this person has seen, the oldest first. */
let shapes = new Map<string, number>()
let owner: unknown
let keeps: ReturnType<typeof setTimeout> | undefined

function shapesOfPerson() {
  const { uid } = useAppStore()
  if (owner !== uid) shapes = new Map(Object.entries(kept.getRecord<Record<string, number>>() ?? {}))
  owner = uid
  return shapes
}

export function rememberShape(address: string, width: number, height: number) {
  if (!address || !(width > 0 && height > 0)) return
  const known = shapesOfPerson()
  known.delete(address)
  known.set(address, Math.min(WIDEST, Math.max(NARROWEST, width / height)))
  if (known.size > MOST) known.delete(known.keys().next().value!)
  keeps ??= setTimeout(keep, PAUSE)
}

function keep() {
  keeps = undefined
  const lasting = [...shapesOfPerson()].filter(([address]) => !address.startsWith('blob:'))
  kept.set(Object.fromEntries(lasting))
}

/** Looks at it as small as it comes. It tells by itself if it can't be loaded. */
export async function learnShape(address: string) {
  const picture = new Image()
  picture.sizes = '120px'
  picture.srcset = sizesOf(address) ?? ''
  picture.src = address
  await picture.decode().catch(() => {})
  rememberShape(address, picture.naturalWidth, picture.naturalHeight)
}

/** In ms: so long may a message wait for the shape of its picture. */
const GLIMPSE = 300
const MOST_AT_ONCE = 8

/** For messages that are about to be shown. Answers nothing when there is nothing to wait for. */
export function learnShapes(messages: readonly MessageRecord[]) {
  const unknown = messages.map(readContent)
    .flatMap(({ kind, content }) => kind === 'picture' && !shapesOfPerson().has(content) ? content : [])
    .slice(-MOST_AT_ONCE)
  return unknown.length ? Promise.race([Promise.all(unknown.map(learnShape)), new Promise(resolve => setTimeout(resolve, GLIMPSE))]) : undefined
}

/** A square, until the picture's own shape is known. */
export const shapeOf = (address: string) => shapesOfPerson().get(address) ?? 1
