import { loadPicture, startDrawing } from '@/platform/canvas'
import { buildReferralLink } from './referralLink'

/** The data of a poster, and the user who shares it. */
export interface Poster {
  title: string
  pic: string
  /** Background of the picture. */
  color?: string
  user: { uid: string | number; nickname: string; avatar: string }
}

// In pixels.
const WIDTH = 1140
const HEIGHT = 2000
const PICTURE_HEIGHT = 1440
const MARGIN = 56

/** Draws the poster as a picture file. Its QR code contains the user's referral link. */
export async function drawPoster({ title, pic, color = '#F2F3F5', user }: Poster) {
  const [picture, avatar] = await Promise.all([loadPicture(pic), loadPicture(user.avatar)])
  const { box, text, picture: drawPicture, drawQrCode, toFile } = await startDrawing(WIDTH, HEIGHT)
  box({ x: 0, y: 0, width: WIDTH, height: HEIGHT }, '#FFFFFF')
  box({ x: 0, y: 0, width: WIDTH, height: PICTURE_HEIGHT }, color)
  drawPicture(picture, { x: 0, y: 0, width: WIDTH, height: PICTURE_HEIGHT })

  text(title, { x: MARGIN, y: PICTURE_HEIGHT + 126, size: 72, weight: 600, maxWidth: WIDTH - 2 * MARGIN })
  const y = PICTURE_HEIGHT + 200
  const qrSize = 300
  drawQrCode(buildReferralLink(user.uid), { x: WIDTH - MARGIN - qrSize, y, size: qrSize })
  const avatarSize = 144
  const middle = y + qrSize / 2
  drawPicture(avatar, {
    x: MARGIN,
    y: middle - avatarSize / 2,
    width: avatarSize,
    height: avatarSize,
    radius: avatarSize / 2,
  })
  const x = MARGIN + (avatar ? avatarSize + 32 : 0)
  text(user.nickname, { x, y: middle - 8, size: 56, weight: 600, maxWidth: WIDTH - MARGIN - qrSize - 40 - x })
  text('邀请您扫码选购', { x, y: middle + 60, size: 48, color: '#676C74' })
  return toFile({ name: `${title}.png` })
}
