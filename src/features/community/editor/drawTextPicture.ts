import { markTextPicture } from '@/domain/community/post'
import { startDrawing } from '@/platform/canvas'
import { getWindowInfo } from '@/platform/device'
import { uploadImage } from '@/session/upload'
import { backgrounds, layOutText } from './textPicture'

/** The layout of a picture has 750 units in each direction. The drawn picture is four times as wide as the screen. */
export const getPixelsPerLayoutUnit = () => (getWindowInfo().windowWidth * 4) / 750

export const pickBackground = () => backgrounds[Math.floor(Math.random() * backgrounds.length)]!

/** Draws the text and uploads the picture. Returns its URL. */
export async function generateTextImage(text: string, background: string) {
  const { width, lines, fontSize, lineStep, top, left } = layOutText(text, getPixelsPerLayoutUnit())
  const { context, toFile } = await startDrawing(width, width)
  context.fillStyle = background
  context.fillRect(0, 0, width, width)
  context.fillStyle = '#333333'
  context.font = `${fontSize}px sans-serif`
  context.textBaseline = 'top'
  context.textAlign = lines.length > 1 ? 'left' : 'center'
  for (const [index, line] of lines.entries())
    context.fillText(line, lines.length > 1 ? left : width / 2, top + index * lineStep)
  return markTextPicture(await uploadImage(await toFile({ name: 'text.png', type: 'image/png', quality: 1 })))
}
