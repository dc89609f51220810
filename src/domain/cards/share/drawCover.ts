import { loadPicture, startDrawing } from '@/platform/canvas'
import type { SupplyCard } from '../card'
import { HEIGHT, layOutCover, WIDTH } from './cover'

/** Draws the card as a picture for sharing in other apps. */
export async function drawCover(card: SupplyCard) {
  const drawing = await startDrawing(WIDTH, HEIGHT)
  const { context } = drawing
  const { boxes, texts, arrow, picture } = layOutCover(card, size => ({ measureText: text => ({ width: drawing.measure(text, { size }) }) as TextMetrics }))
  const image = await loadPicture(picture?.src)

  for (const { fill, stroke, ...box } of boxes) {
    drawing.box(box, fill)
    if (!stroke) continue
    Object.assign(context, { strokeStyle: stroke, lineWidth: 2 })
    context.stroke()
  }
  if (image && picture) {
    const { naturalWidth: width = 1, naturalHeight: height = 1 } = image
    const scale = Math.min(picture.width / width, picture.height / height)
    const [drawnWidth, drawnHeight] = [Math.round(width * scale), Math.round(height * scale)]
    context.drawImage(image, Math.round(picture.x + (picture.width - drawnWidth) / 2), Math.round(picture.y + (picture.height - drawnHeight) / 2), drawnWidth, drawnHeight)
  }
  for (const { text, isFigure, ...style } of texts) drawing.text(text, { ...style, baseline: 'middle', font: isFigure ? 'num' : 'text', weight: isFigure ? 600 : 400 })
  Object.assign(context, { strokeStyle: '#FFFFFF', lineWidth: 3 })
  context.beginPath()
  for (const [x, y] of arrow) context.lineTo(x, y)
  context.stroke()
  return drawing.toFile({ name: 'card.png' })
}
