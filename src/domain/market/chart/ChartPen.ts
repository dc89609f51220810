/** The parts of a canvas context that the chart uses. */
export type CanvasContext = Pick<
  CanvasRenderingContext2D,
  | 'fillStyle'
  | 'strokeStyle'
  | 'lineWidth'
  | 'lineJoin'
  | 'font'
  | 'textBaseline'
  | 'setTransform'
  | 'save'
  | 'restore'
  | 'clip'
  | 'fillRect'
  | 'fillText'
  | 'measureText'
  | 'beginPath'
  | 'rect'
  | 'roundRect'
  | 'moveTo'
  | 'lineTo'
  | 'fill'
  | 'stroke'
>

export interface Point {
  x: number
  y: number
}

const FONTS = 'Barlow, -apple-system, "PingFang SC", "Noto Sans SC", sans-serif'

/** Draws the parts of a chart. All lengths are in CSS pixels. */
export class ChartPen {
  /** The chart's size in relation to 368 px. Fonts, curves and corners grow with it. */
  #scale = 1
  pixelRatio = 1

  constructor(readonly context: CanvasContext) {}

  resize(scale: number, pixelRatio: number) {
    this.#scale = scale
    this.pixelRatio = pixelRatio
  }

  clear(width: number, height: number) {
    const { context, pixelRatio } = this
    context.setTransform(pixelRatio, 0, 0, pixelRatio, 0, 0)
    context.fillStyle = '#fff'
    context.fillRect(0, 0, width + 1, height + 1) // the canvas may be a fraction of a pixel wider
  }

  /** Cuts off what `draw` draws outside of an area at the top left. */
  drawWithin(width: number, height: number, draw: () => void) {
    const { context } = this
    context.save()
    context.beginPath()
    context.rect(0, 0, width, height)
    context.clip()
    draw()
    context.restore()
  }

  drawCurve(points: readonly Point[], color: string) {
    const { context } = this
    context.lineWidth = 1.1 * this.#scale
    context.lineJoin = 'round'
    context.strokeStyle = color
    context.beginPath()
    for (const { x, y } of points) context.lineTo(x, y)
    context.stroke()
  }

  /** A horizontal or vertical line, aligned with device pixels. */
  drawLine(x: number, y: number, toX: number, toY: number, color: string, dashed = false) {
    const ratio = this.pixelRatio
    const width = Math.max(1, Math.round(ratio * 0.7)) / ratio
    const alignToPixel = (position: number) => Math.round((position - width / 2) * ratio) / ratio
    this.context.fillStyle = color
    if (!dashed) {
      if (x === toX) this.context.fillRect(alignToPixel(x), y, width, toY - y)
      else this.context.fillRect(x, alignToPixel(y), toX - x, width)
      return
    }
    // Dashes of 3 px with gaps of 2 px. Only one of the loops runs.
    this.context.beginPath()
    for (let dashX = x; dashX < toX; dashX += 5)
      this.context.rect(dashX, alignToPixel(y), Math.min(3, toX - dashX), width)
    for (let dashY = y; dashY < toY; dashY += 5)
      this.context.rect(alignToPixel(x), dashY, width, Math.min(3, toY - dashY))
    this.context.fill()
  }

  /** A rectangle whose lengths are in device pixels. */
  fillPixels(left: number, top: number, width: number, height: number, color: string) {
    const ratio = this.pixelRatio
    this.context.fillStyle = color
    this.context.fillRect(left / ratio, top / ratio, width / ratio, height / ratio)
  }

  /** A box with round corners. */
  drawBox(x: number, y: number, width: number, height: number, color: string) {
    this.context.beginPath()
    this.context.roundRect(x, y, width, height, Math.min(height / 2, 3 * this.#scale))
    this.context.fillStyle = color
    this.context.fill()
  }

  setFont(weight: 500 | 600) {
    this.context.font = `${weight} ${Math.max(10, 11 * this.#scale)}px ${FONTS}`
    this.context.textBaseline = 'middle'
  }

  /** The width of a text. */
  measure(text: string) {
    return this.context.measureText(text).width
  }

  drawText(text: string, x: number, y: number, color: string) {
    this.context.fillStyle = color
    this.context.fillText(text, x, y)
  }
}
