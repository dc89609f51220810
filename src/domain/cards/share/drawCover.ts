import { loadPicture, startDrawing } from '@/platform/canvas'
import type { SupplyCard } from '../card'
import { HEIGHT, layOutCover, WIDTH } from './cover'

/** Draws the card as a picture for sharing in other apps. */
export async function drawCover(card: SupplyCard) {
  const drawing = await startDrawing(WIDTH, HEIGHT)
  const { pen } = drawing
  const { boxes, texts, arrow, picture } = layOutCover(card, size => ({ measureText: text => ({ width: drawing.measure(text, { size }) }) as TextMetrics }))
  const image = await loadPicture(picture?.src)

  for (const { fill, stroke, ...box } of boxes) {
    drawing.box(box, fill)
    if (!stroke) continue
    Object.assign(pen, { strokeStyle: stroke, lineWidth: 2 })
    pen.stroke()
  }
  if (image && picture) {
    const { naturalWidth: width = 1, naturalHeight: height = 1 } = image
    const scale = Math.min(picture.width / width, picture.height / height)
    const [drawnWidth, drawnHeight] = [Math.round(width * scale), Math.round(height * scale)]
    pen.drawImage(image, Math.round(picture.x + (picture.width - drawnWidth) / 2), Math.round(picture.y + (picture.height - drawnHeight) / 2), drawnWidth, drawnHeight)
  }
  for (const { text, isFigure, ...style } of texts) drawing.text(text, { ...style, baseline: 'middle', font: isFigure ? 'num' : 'text', weight: isFigure ? 600 : 400 })
  Object.assign(pen, { strokeStyle: '#FFFFFF', lineWidth: 3 })
  pen.beginPath()
  for (const [x, y] of arrow) pen.lineTo(x, y)
  pen.stroke()
  return drawing.toFile({ name: 'card.png' })
}
