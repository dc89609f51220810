import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'

/** Narrower and wider pictures are cut there. */
const NARROWEST = 2 / 3
const WIDEST = 3 / 2

const kept = personal('picture_shapes')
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

/** A square, until the picture's own shape is known. */
export const shapeOf = (address: string) => shapesOfPerson().get(address) ?? 1
