/*
 * Turns a group's data into a PNG file with a QR code for joining. The layout is computed first,
 * because the canvas needs its final height, which depends on the wrapped name, the tags and the
 * introduction. Everything is then painted from back to front on one `Drawing`, and the helpers
 * take their positions from the same layout, in pixels.
 */
import { colors } from '@/domain/groups/colors'
import { buildGroupJoinQrUrl } from '@/domain/groups/joinLink'
import { encodeQr, loadPicture, startDrawing } from '@/platform/canvas'
import type { Drawing } from '@/platform/canvas'
import { createAvatarTiles, createPosterLayout } from './layout'
import type { PosterLayout } from './layout'

/** The data of a poster. */
interface GroupPoster {
  id: number
  number: string
  name: string
  intro: string
  tags: readonly string[]
  /**
   * With null or 0 the line below the name leaves the count out.
   */
  memberCount: number | null
  avatars: readonly string[]
}

/** The line below the name. */
const getMetaText = ({ memberCount, number }: GroupPoster) =>
  [memberCount && `${memberCount} 位成员`, number && `群号：${number}`].filter(Boolean).join('  ·  ') || '群聊'

/** Draws a picture with a QR code that leads into the group. */
export async function drawPoster(group: GroupPoster) {
  // Measured and drawn from the same string: its module count decides the grid into which the code
  // is painted later.
  const joinUrl = buildGroupJoinQrUrl({ groupId: group.id, groupNumber: group.number })
  const layout = createPosterLayout({
    groupName: group.name,
    groupIntro: group.intro,
    groupTags: group.tags,
    moduleCount: encodeQr(joinUrl).size,
  })
  // `Promise.all` keeps the order, so each picture has the index of its tile.
  const avatars = await Promise.all(group.avatars.map(loadPicture))
  const drawing = await startDrawing(layout.width, layout.height)
  const { box, text } = drawing

  // Later shapes cover earlier ones, so the page and the card have to come before their contents.
  box({ x: 0, y: 0, width: layout.width, height: layout.height }, colors.page)
  box(layout.card, colors.card)
  drawAvatars(drawing, layout, avatars)

  const { name, meta, tip } = layout
  drawLines(drawing, name, { weight: 600, align: 'center', color: colors.ink })
  text(getMetaText(group), {
    x: meta.x,
    y: meta.baseline,
    size: meta.fontSize,
    align: 'center',
    color: colors.ink3,
    maxWidth: meta.maxWidth,
  })
  drawTags(drawing, layout)
  drawIntro(drawing, layout)

  const { x, y, grid } = layout.code
  // The grid includes the blank border, which stays in the card's colour. With 33 modules of 20
  // pixels it is 820 wide with a border of 80, which leaves 660 for the code itself.
  drawing.drawQrCode(joinUrl, { x: x + grid.border, y: y + grid.border, size: grid.size - 2 * grid.border })
  text('长按识别二维码，加入群聊', {
    x: tip.x,
    y: tip.baseline,
    size: tip.fontSize,
    align: 'center',
    color: colors.ink3,
  })

  return drawing.toFile({ name: `${group.name || '群聊'}.png` })
}

function drawLines(
  { text }: Drawing,
  { lines, x, firstBaseline, lineHeight, fontSize }: PosterLayout['name'],
  style: Pick<Parameters<Drawing['text']>[1], 'weight' | 'align' | 'color'>,
) {
  // `y` is a baseline, not the top of a line. A name that starts at 572 with a line height of 96
  // has its second line at 668.
  for (const [index, line] of lines.entries())
    text(line, { x, y: firstBaseline + index * lineHeight, size: fontSize, ...style })
}

function drawTags({ box, text }: Drawing, { tags }: PosterLayout) {
  for (const chip of tags?.chips ?? []) {
    // Half the height as radius gives round ends.
    box({ ...chip, radius: chip.height / 2 }, colors.accentSoft)
    text(chip.text, {
      x: chip.x + chip.width / 2,
      y: chip.y + chip.height / 2,
      size: tags!.fontSize,
      align: 'center',
      baseline: 'middle',
      color: colors.accentInk,
    })
  }
}

/** The introduction in a box, below a title with a coloured bar. */
function drawIntro(drawing: Drawing, { intro, scale }: PosterLayout) {
  // The layout reserves no space for a blank introduction either.
  if (!intro) return
  const { title } = intro
  // The bar is placed relative to the title's baseline, from 20 units above it to 4 below.
  const bar = {
    x: intro.accentX,
    y: title.baseline - 20 * scale,
    width: 6 * scale,
    height: 24 * scale,
    radius: 3 * scale,
  }
  drawing.box(intro, colors.page)
  drawing.box(bar, colors.accent)
  drawing.text('群介绍', { x: title.x, y: title.baseline, size: title.fontSize, color: colors.ink2 })
  drawLines(drawing, intro.text, { color: colors.ink2 })
}

/** Members without an avatar get a tile with the character 群. Without any members, there is one such tile. */
function drawAvatars(
  { box, text, picture }: Drawing,
  { avatar, scale }: PosterLayout,
  avatars: readonly (HTMLImageElement | undefined)[],
) {
  box({ ...avatar, width: avatar.size, height: avatar.size }, colors.ground)
  // The layout makes at most nine tiles, positioned relative to the square's corner, so the
  // square's own position is added below.
  const tiles = createAvatarTiles({
    count: Math.max(1, avatars.length),
    size: avatar.size,
    gap: 4 * scale,
    margin: 8 * scale,
  })
  for (const [index, tile] of tiles.entries()) {
    const square = {
      x: avatar.x + tile.x,
      y: avatar.y + tile.y,
      width: tile.size,
      height: tile.size,
      radius: 6 * scale,
    }
    // Also covers the single tile of a group without members, whose index has no entry. In a tile
    // of 256 pixels the character is about 87 high, and in small ones never below 22.
    if (avatars[index]) picture(avatars[index], square)
    else
      text('群', {
        x: square.x + tile.size / 2,
        y: square.y + tile.size / 2,
        size: Math.max(22, tile.size * 0.34),
        align: 'center',
        baseline: 'middle',
        color: colors.ink3,
      })
  }
}
