/** Width by height of pictures that were seen, the oldest first. */
const shapes = new Map<string, number>()
const MOST = 1000

/** Narrower and wider ones are cut there. */
const NARROWEST = 2 / 3
const WIDEST = 3 / 2

export function rememberShape(address: string, width: number, height: number) {
  if (!address || !(width > 0 && height > 0)) return
  shapes.delete(address)
  shapes.set(address, Math.min(WIDEST, Math.max(NARROWEST, width / height)))
  if (shapes.size > MOST) shapes.delete(shapes.keys().next().value!)
}

/** A square, until the picture's own shape is known. */
export const shapeOf = (address: string) => shapes.get(address) ?? 1
