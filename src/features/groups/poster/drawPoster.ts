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
  memberCount: number | null
  avatars: readonly string[]
}

/** The line below the name. */
const getMetaText = ({ memberCount, number }: GroupPoster) =>
  [memberCount && `${memberCount} 位成员`, number && `群号：${number}`].filter(Boolean).join('  ·  ') || '群聊'

/** Draws a picture with a QR code that leads into the group. */
export async function drawPoster(group: GroupPoster) {
  const joinUrl = buildGroupJoinQrUrl({ groupId: group.id, groupNumber: group.number })
  const layout = createPosterLayout({
    groupName: group.name,
    groupIntro: group.intro,
    groupTags: group.tags,
    moduleCount: encodeQr(joinUrl).size,
  })
  const avatars = await Promise.all(group.avatars.map(loadPicture))
  const drawing = await startDrawing(layout.width, layout.height)
  const { box, text } = drawing

  box({ x: 0, y: 0, width: layout.width, height: layout.height }, colors.page)
  box(layout.card, colors.card)
  drawAvatars(drawing, layout, avatars)

  const { name, meta, tags, intro, tip } = layout
  for (const [lineIndex, lineText] of name.lines.entries()) {
    text(lineText, {
      x: name.x,
      y: name.firstBaseline + lineIndex * name.lineHeight,
      size: name.fontSize,
      weight: 600,
      align: 'center',
      color: colors.ink,
    })
  }
  text(getMetaText(group), {
    x: meta.x,
    y: meta.baseline,
    size: meta.fontSize,
    align: 'center',
    color: colors.ink3,
    maxWidth: meta.maxWidth,
  })
  for (const chip of tags?.chips ?? []) {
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
  if (intro) {
    const bar = {
      x: intro.accentX,
      y: intro.title.baseline - 20 * layout.scale,
      width: 6 * layout.scale,
      height: 24 * layout.scale,
      radius: 3 * layout.scale,
    }
    box(intro, colors.page)
    box(bar, colors.accent)
    text('群介绍', { x: intro.title.x, y: intro.title.baseline, size: intro.title.fontSize, color: colors.ink2 })
    for (const [lineIndex, lineText] of intro.text.lines.entries()) {
      text(lineText, {
        x: intro.text.x,
        y: intro.text.firstBaseline + lineIndex * intro.text.lineHeight,
        size: intro.text.fontSize,
        color: colors.ink2,
      })
    }
  }

  const { x, y, grid } = layout.code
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

/** Members without an avatar get a tile with the character 群. Without any members, there is one such tile. */
function drawAvatars(
  { box, text, picture }: Drawing,
  { avatar, scale }: PosterLayout,
  avatars: readonly (HTMLImageElement | undefined)[],
) {
  box({ ...avatar, width: avatar.size, height: avatar.size }, colors.ground)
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
