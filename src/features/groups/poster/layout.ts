import { avatarsPerRow } from '@/domain/groups/avatarGrid'
import { estimateWidth, shorten, splitTextLines, splitTextLinesWithEllipsis } from './lines'

/** Computes the positions of all parts of a group's poster, in pixels of the picture. */

interface Poster {
  groupName: string
  groupIntro?: string
  /** Only the first four are shown. */
  groupTags?: readonly string[]
  /** Modules along one side of the QR code. */
  moduleCount: number
  /** Pixels per design unit (750 units are the screen's width). */
  scale?: number
}

/** Blank modules around a QR code. Scanners need them. */
const QUIET_ZONE = 4
const MAX_TAGS = 4

export function createPosterLayout({ groupName, groupIntro = '', groupTags = [], moduleCount, scale = 2 }: Poster) {
  /** Converts design units to pixels. */
  const px = (units: number) => Math.round(units * scale)
  const width = px(750)
  const centerX = Math.round(width / 2)
  const card = { x: px(60), y: px(48), width: px(630), radius: px(20) }
  const avatar = { x: Math.round((width - px(128)) / 2), y: px(96), size: px(128), radius: px(16) }

  const name = {
    lines: splitTextLines(groupName.trim() || '未命名群聊', 500, 34), // in design units
    x: centerX,
    firstBaseline: avatar.y + avatar.size + px(62),
    fontSize: px(34),
    lineHeight: px(48),
  }
  /** The line below the name, with the number of members and the group's number. */
  const meta = {
    x: centerX,
    baseline: name.firstBaseline + (name.lines.length - 1) * name.lineHeight + px(48),
    fontSize: px(25),
    maxWidth: px(540),
  }
  let bottom = meta.baseline

  const tags = layoutTags(groupTags, { centerX, top: bottom + px(24), px })
  if (tags) bottom = tags.bottom

  const intro = layoutIntro(groupIntro, bottom + px(tags ? 22 : 26), px)
  if (intro) bottom = intro.y + intro.height

  const grid = createQrGrid(moduleCount, px(420))
  const code = { x: Math.round((width - grid.size) / 2), y: bottom + px(32), grid }
  const tip = { x: centerX, baseline: code.y + grid.size + px(43), fontSize: px(25) }

  return {
    scale,
    width,
    height: tip.baseline + px(90),
    card: { ...card, height: tip.baseline + px(42) - card.y },
    avatar,
    name,
    meta,
    tags,
    intro,
    code,
    tip,
  }
}

export type PosterLayout = ReturnType<typeof createPosterLayout>

type Px = (units: number) => number

/** Tags in centred lines. Undefined without tags. */
function layoutTags(names: readonly string[], { centerX, top, px }: { centerX: number; top: number; px: Px }) {
  const lineWidth = px(540)
  const fontSize = px(22)
  const height = px(48)
  /** Space at both sides of a tag's text. */
  const inset = px(18)
  /** Space between two tags. */
  const gap = px(12)
  const lineGap = px(10)
  /** A tag takes at most 42% of a line, so that two fit. */
  const maxTextWidth = Math.max(1, Math.floor(lineWidth * 0.42) - 2 * inset)
  const lines: { text: string; width: number }[][] = []
  const getLineWidth = (line: { width: number }[]) =>
    line.reduce((sum, chip) => sum + chip.width, 0) + (line.length - 1) * gap

  for (const name of names.slice(0, MAX_TAGS)) {
    const text = estimateWidth(name, fontSize) > maxTextWidth ? shorten(name, maxTextWidth, fontSize) : name
    const chip = { text, width: Math.ceil(estimateWidth(text, fontSize) + 2 * inset) }
    const line = lines.at(-1)
    if (line && getLineWidth(line) + gap + chip.width <= lineWidth) line.push(chip)
    else lines.push([chip])
  }
  if (!lines.length) return undefined

  return {
    fontSize,
    bottom: top + lines.length * (height + lineGap) - lineGap,
    chips: lines.flatMap((line, index) => {
      let x = Math.round(centerX - getLineWidth(line) / 2)
      return line.map(chip => {
        const positionedChip = { ...chip, x, y: top + index * (height + lineGap), height }
        x += chip.width + gap
        return positionedChip
      })
    }),
  }
}

/** The introduction in a box. Undefined without a text. */
function layoutIntro(text: string, y: number, px: Px) {
  const lines = splitTextLinesWithEllipsis(text, 482, 3, 24) // width and font size in design units, at most three lines
  if (!lines.length) return undefined
  return {
    x: px(86),
    y,
    width: px(578),
    height: px(76) + (lines.length - 1) * px(36) + px(28),
    radius: px(14),
    accentX: px(108), // of the coloured bar before the title
    title: { x: px(130), baseline: y + px(35), fontSize: px(22) },
    text: { x: px(110), firstBaseline: y + px(76), fontSize: px(24), lineHeight: px(36), lines },
  }
}

/** The largest QR code with its quiet zone that fits. Modules are whole pixels. */
export function createQrGrid(moduleCount: number, maxSize: number) {
  const moduleSize = Math.floor(maxSize / (moduleCount + 2 * QUIET_ZONE))
  if (!(moduleCount > 0) || moduleSize < 1) throw new Error("The QR code doesn't fit")
  return { moduleSize, border: QUIET_ZONE * moduleSize, size: (moduleCount + 2 * QUIET_ZONE) * moduleSize }
}

interface AvatarSquare {
  /** Number of avatars. */
  count: number
  size: number
  gap: number
  margin: number
}

/** Positions of up to nine avatars in a square. One or two take its whole width, without a margin. */
export function createAvatarTiles({ count, size, gap, margin }: AvatarSquare) {
  const rowLengths = avatarsPerRow[Math.min(9, count)]!
  const usedMargin = count > 2 ? margin : 0
  /** The largest number of tiles in a row or a column. It decides their size, because they are square. */
  const longestLine = Math.max(rowLengths.length, ...rowLengths)
  const tileSize = Math.floor((size - 2 * usedMargin - gap * (longestLine - 1)) / longestLine)
  /** Where the first of so many tiles begins, so that they are centred. */
  const getStart = (tileCount: number) => Math.floor((size - (tileCount * tileSize + (tileCount - 1) * gap)) / 2)
  return rowLengths.flatMap((rowLength, row) =>
    Array.from({ length: rowLength }, (_, column) => ({
      x: getStart(rowLength) + column * (tileSize + gap),
      y: getStart(rowLengths.length) + row * (tileSize + gap),
      size: tileSize,
    })),
  )
}
