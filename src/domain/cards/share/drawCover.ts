import { loadPicture, startDrawing } from '@/platform/canvas'
import type { SupplyCard } from '../card'
import { COVER_HEIGHT, layOutCover, COVER_WIDTH } from './cover'

/** Draws the card as a picture for sharing in other apps. */
export async function drawCover(card: SupplyCard) {
  const drawing = await startDrawing(COVER_WIDTH, COVER_HEIGHT)
  const { context } = drawing
  /** The layout only needs the width of the texts. */
  const measurerFor = (size: number) => ({
    measureText: (text: string) => ({ width: drawing.measure(text, { size }) }) as TextMetrics,
  })
  const { boxes, texts, arrow, picture } = layOutCover(card, measurerFor)
  const image = await loadPicture(picture?.src)

  for (const { fill, stroke, ...box } of boxes) {
    drawing.box(box, fill)
    if (!stroke) continue
    Object.assign(context, { strokeStyle: stroke, lineWidth: 2 })
    context.stroke() // the current path is the box that was just drawn
  }
  if (image && picture) {
    const { naturalWidth: width, naturalHeight: height } = image
    const scale = Math.min(picture.width / width, picture.height / height)
    const [drawnWidth, drawnHeight] = [Math.round(width * scale), Math.round(height * scale)]
    context.drawImage(
      image,
      Math.round(picture.x + (picture.width - drawnWidth) / 2),
      Math.round(picture.y + (picture.height - drawnHeight) / 2),
      drawnWidth,
      drawnHeight,
    )
  }
  for (const { text, isNumber, ...style } of texts)
    drawing.text(text, { ...style, baseline: 'middle', font: isNumber ? 'num' : 'text', weight: isNumber ? 600 : 400 })
  Object.assign(context, { strokeStyle: '#FFFFFF', lineWidth: 3 })
  context.beginPath()
  for (const [x, y] of arrow) context.lineTo(x, y)
  context.stroke()
  return drawing.toFile({ name: 'card.png' })
}
