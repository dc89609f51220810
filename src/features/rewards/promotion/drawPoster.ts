import { loadPicture, startDrawing } from '@/platform/canvas'
import { buildReferralLink } from './referralLink'

/** The data of a poster, and the user who shares it. */
export interface Poster {
  title: string
  pic: string
  /** Background of the picture. */
  color?: string
  person: { uid: string | number, nickname: string, avatar: string }
}

const WIDTH = 1140
const HEIGHT = 2000
const PICTURE_HEIGHT = 1440
const MARGIN = 56

/** Draws a picture with a QR code that leads to the mall. */
export async function drawPoster({ title, pic, color = '#F2F3F5', person }: Poster) {
  const [picture, face] = await Promise.all([loadPicture(pic), loadPicture(person.avatar)])
  const { box, text, picture: paint, drawQrCode, toFile } = await startDrawing(WIDTH, HEIGHT)
  box({ x: 0, y: 0, width: WIDTH, height: HEIGHT }, '#FFFFFF')
  box({ x: 0, y: 0, width: WIDTH, height: PICTURE_HEIGHT }, color)
  paint(picture, { x: 0, y: 0, width: WIDTH, height: PICTURE_HEIGHT })

  text(title, { x: MARGIN, y: PICTURE_HEIGHT + 126, size: 72, weight: 600, maxWidth: WIDTH - 2 * MARGIN })
  const y = PICTURE_HEIGHT + 200
  const size = 300
  drawQrCode(buildReferralLink(person.uid), { x: WIDTH - MARGIN - size, y, size })
  const [faceSize, middle] = [144, y + size / 2]
  paint(face, { x: MARGIN, y: middle - faceSize / 2, width: faceSize, height: faceSize, radius: faceSize / 2 })
  const x = MARGIN + (face ? faceSize + 32 : 0)
  text(person.nickname, { x, y: middle - 8, size: 56, weight: 600, maxWidth: WIDTH - MARGIN - size - 40 - x })
  text('邀请您扫码选购', { x, y: middle + 60, size: 48, color: '#676C74' })
  return toFile({ name: `${title}.png` })
}
