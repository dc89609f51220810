import { markTextPicture } from '@/domain/community/post'
import { startDrawing } from '@/platform/canvas'
import { getWindowInfo } from '@/platform/device'
import { uploadImage } from '@/session/upload'
import { backgrounds, layOutText } from './textPicture'

/** Pixels per unit. The picture is four times as wide as the screen. */
export const pictureUnit = () => getWindowInfo().windowWidth * 4 / 750

export const randomBackground = () => backgrounds[Math.floor(Math.random() * backgrounds.length)]!

/** Draws the text and uploads the picture. Returns its address. */
export async function generateTextImage(text: string, background: string) {
  const { width, lines, size, step, top, left } = layOutText(text, pictureUnit())
  const { pen, toFile } = await startDrawing(width, width)
  pen.fillStyle = background
  pen.fillRect(0, 0, width, width)
  pen.fillStyle = '#333333'
  pen.font = `${size}px sans-serif`
  pen.textBaseline = 'top'
  pen.textAlign = lines.length > 1 ? 'left' : 'center'
  for (const [place, line] of lines.entries()) pen.fillText(line, lines.length > 1 ? left : width / 2, top + place * step)
  return markTextPicture(await uploadImage(await toFile({ name: 'text.png', type: 'image/png', quality: 1 })))
}
