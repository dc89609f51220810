import { truncateCanvasText, wrapCanvasText } from './canvasText'
import { paintQr } from './qrCode'

export { truncateCanvasText, wrapCanvasText } from './canvasText'
export { loadPicture } from './loadPicture'
export { encodeQr } from './qrCode'

interface Box {
  x: number
  y: number
  width: number
  height: number
  radius?: number
}

interface TextOptions {
  x: number
  /** Position of the first line's baseline, unless `baseline` says otherwise. */
  y: number
  size: number
  color?: string
  /** Default: 400. */
  weight?: number
  /** `num`: the app's font for numbers. */
  font?: 'text' | 'num'
  align?: CanvasTextAlign
  baseline?: CanvasTextBaseline
  maxWidth?: number
}

interface ExportOptions {
  name?: string
  type?: 'image/png' | 'image/jpeg'
  quality?: number
  /** Default: the size in which it was drawn. */
  width?: number
  height?: number
}

/**
 * A canvas doesn't wait for a font, but draws with a fallback font. Call this before drawing numbers, unless you use
 * `startDrawing`.
 */
export const loadNumberFont = () =>
  Promise.allSettled([500, 600].map(weight => document.fonts.load(`${weight} 20px Barlow`)))

/**
 * Draws a picture to be saved or sent. All measures are pixels of this new picture:
 *
 *   const drawing = await startDrawing(750, 1000)
 *   drawing.box({ x: 0, y: 0, width: 750, height: 1000 }, '#fff')
 *   drawing.picture(await loadPicture(avatar), { x: 30, y: 30, width: 128, height: 128, radius: 64 })
 *   const file = await drawing.toFile({ name: 'poster.png' })
 */
export async function startDrawing(width: number, height: number) {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  const context = canvas.getContext('2d')!
  const style = getComputedStyle(document.documentElement)
  const fontFamilies = { text: style.getPropertyValue('--font'), num: style.getPropertyValue('--font-num') }
  await loadNumberFont()

  function tracePath({ x, y, width, height, radius = 0 }: Box) {
    context.beginPath()
    context.roundRect(x, y, width, height, Math.max(0, radius))
  }

  function setFont({ size, weight = 400, font = 'text' }: Pick<TextOptions, 'size' | 'weight' | 'font'>) {
    context.font = `${weight} ${size}px ${fontFamilies[font]}`
  }

  function applyOptions(options: TextOptions) {
    setFont(options)
    context.fillStyle = options.color ?? '#15171A'
    context.textAlign = options.align ?? 'left'
    context.textBaseline = options.baseline ?? 'alphabetic'
  }

  return {
    /** For everything that the functions below can't draw. */
    context,

    /** Fills the box. Its outline stays the context's current path, so `context.stroke()` can add a border. */
    box(area: Box, color: string, shadow?: { y: number; blur: number; color: string }) {
      context.save()
      if (shadow)
        Object.assign(context, { shadowOffsetY: shadow.y, shadowBlur: shadow.blur, shadowColor: shadow.color })
      tracePath(area)
      context.fillStyle = color
      context.fill()
      context.restore()
    },

    measure(text: string, options: Pick<TextOptions, 'size' | 'weight' | 'font'>) {
      setFont(options)
      return context.measureText(text).width
    },

    /** Draws one line. With `maxWidth`, a longer text ends in "...". */
    text(text: string, options: TextOptions) {
      applyOptions(options)
      context.fillText(
        options.maxWidth ? truncateCanvasText(context, text, options.maxWidth) : text,
        options.x,
        options.y,
      )
    },

    /** Draws several lines. Returns how many. */
    lines(
      text: string,
      { lineHeight, maxLines, ...options }: TextOptions & { maxWidth: number; lineHeight: number; maxLines: number },
    ) {
      applyOptions(options)
      const lines = wrapCanvasText(context, text, options.maxWidth, maxLines)
      for (const [index, line] of lines.entries()) context.fillText(line, options.x, options.y + index * lineHeight)
      return lines.length
    },

    /** Fills the box with the middle of the picture. Without a picture, draws nothing. */
    picture(picture: HTMLImageElement | undefined, area: Box) {
      if (!picture) return
      const { naturalWidth, naturalHeight } = picture
      const scale = Math.max(area.width / naturalWidth, area.height / naturalHeight)
      // Some SVG pictures have no size of their own.
      const [width, height] = Number.isFinite(scale)
        ? [naturalWidth * scale, naturalHeight * scale]
        : [area.width, area.height]
      context.save()
      tracePath(area)
      context.clip()
      // Draws the whole picture and clips it, because browsers draw nothing when asked for a part of an SVG picture.
      context.drawImage(picture, area.x + (area.width - width) / 2, area.y + (area.height - height) / 2, width, height)
      context.restore()
    },

    drawQrCode: (text: string, area: Parameters<typeof paintQr>[2]) => paintQr(context, text, area),

    async toFile({ name = 'orvane.png', type = 'image/png', quality = 1, ...size }: ExportOptions = {}) {
      const target = size.width || size.height ? scaleCanvas(canvas, size) : canvas
      const blob = await new Promise<Blob | null>(resolve => {
        target.toBlob(resolve, type, quality)
      })
      if (!blob) throw new Error('图片生成失败，请重试')
      return new File([blob], name, { type })
    },
  }
}

export type Drawing = Awaited<ReturnType<typeof startDrawing>>

/** Only one measure is needed: the other one follows from it. */
function scaleCanvas(source: HTMLCanvasElement, { width, height }: Pick<ExportOptions, 'width' | 'height'>) {
  const target = document.createElement('canvas')
  target.width = width ?? (source.width * height!) / source.height
  target.height = height ?? (source.height * width!) / source.width
  const context = target.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(source, 0, 0, target.width, target.height)
  return target
}
