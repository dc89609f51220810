import { loadPicture, startDrawing } from '@/platform/canvas'
import { colors } from '../colors'
import { createGroupInviteCardTitleLayout, createGroupInvitePartnerBarLayout } from './layout'
import templateUrl from './template.svg'

/** Content of the picture. The id and the number aren't drawn: they tell the cache which group it shows. */
export interface Invitation {
  groupId: number
  groupNumber: string
  groupName: string
  memberCount: number | null
  /** Avatars of members, or the group's own picture. */
  avatars: readonly string[]
}

export interface InvitationPicture {
  /** For the preview. */
  full: File
  /** WeChat limits the size of thumbnails. */
  thumbnail: File
}

const WIDTH = 735
const HEIGHT = 588
const CARD_HEIGHT = 500
/** Space above the card, which is vertically centred. */
const TOP = (HEIGHT - CARD_HEIGHT) / 2
/** Pixels per unit of the layout. */
const SCALE = 2

/** Draws the group's name, member count and avatars on the card in `template.svg`. */
export async function drawInvitation({ groupName, memberCount, avatars }: Invitation): Promise<InvitationPicture> {
  // The bar has space for four avatars.
  const [card, ...avatarPictures] = await Promise.all([templateUrl, ...avatars.slice(0, 4)].map(loadPicture))
  if (!card) throw new Error('分享图生成失败，请重试')
  const loadedAvatars = avatarPictures.filter(picture => picture !== undefined)

  const drawing = await startDrawing(WIDTH * SCALE, HEIGHT * SCALE)
  const { context, box, text, picture } = drawing
  const measureText = (words: string, size: number) => drawing.measure(words, { size })
  const measureTitle = (words: string, size: number) => drawing.measure(words, { size, weight: 600 })

  context.scale(SCALE, SCALE)
  box({ x: 0, y: 0, width: WIDTH, height: HEIGHT }, colors.card)
  context.translate(0, TOP)
  context.drawImage(card, 0, 0, WIDTH, CARD_HEIGHT)

  const title = createGroupInviteCardTitleLayout({ groupName, measureText: measureTitle })
  text(title.text, { x: title.x, y: title.baseline, size: title.fontSize, weight: 600, color: colors.ink })
  box({ x: title.badgeX, y: 36, width: 66, height: 26, radius: 6 }, colors.accentSoft)
  text('优质群', { x: title.badgeX + 9, y: 55, size: 16, color: colors.accentInk })

  // The bar at the bottom of the card shows the avatars and the number of members.
  const {
    background,
    avatars: avatarPositions,
    label,
    arrow,
  } = createGroupInvitePartnerBarLayout({ memberCount, avatarCount: loadedAvatars.length, measureText })
  box({ ...background, radius: 33 }, colors.accentSoft)
  for (const [index, { x, y, size }] of avatarPositions.entries()) {
    box({ x, y, width: size, height: size, radius: size / 2 }, colors.card)
    picture(loadedAvatars[index], { x: x + 2, y: y + 2, width: size - 4, height: size - 4, radius: size / 2 - 2 })
  }
  text(label.text, { x: label.x, y: label.baseline, size: label.fontSize, color: colors.ink2 })
  text(arrow.text, { x: arrow.x, y: arrow.baseline, size: arrow.fontSize, color: colors.ink3 })

  return {
    full: await drawing.toFile({ name: 'invitation.png' }),
    thumbnail: await drawing.toFile({
      name: 'invitation.jpg',
      type: 'image/jpeg',
      quality: 0.45,
      width: 320,
      height: 256,
    }),
  }
}
