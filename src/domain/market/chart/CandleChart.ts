import { getMovingAverages, formatCandleDate } from '../candles'
import type { Candle } from '../candles'
import { formatNumber } from '../numbers'

/** The parts of a canvas context that the chart uses. */
export type Pen = Pick<CanvasRenderingContext2D, 'fillStyle' | 'strokeStyle' | 'lineWidth' | 'lineJoin' | 'font' | 'textBaseline' | 'setTransform' | 'fillRect' | 'fillText' | 'measureText'
  | 'save' | 'restore' | 'beginPath' | 'rect' | 'roundRect' | 'clip' | 'fill' | 'moveTo' | 'lineTo' | 'stroke'>

interface Point { x: number, y: number }

/** Moving averages. `length` is the number of candles. */
const AVERAGES = [{ length: 5, color: '#2E6CF6' }, { length: 10, color: '#FF9F1A' }, { length: 20, color: '#7C3AED' }]
const RISING = '#E11D2F'
const FALLING = '#0A9F86'
/** Candles that closed at their opening price, and the labels of both axes. */
const GRAY = '#6B7280'
const LEGEND_COLOR = '#15171A'
const CROSSHAIR_COLOR = '#374151'
const TICK_COLOR = '#9CA3AF'

const MAX_VISIBLE_CANDLES = 30
/** With fewer candles than this, the left of the plot stays empty. */
const MIN_COLUMNS = 5
const GRID_DIVISIONS = 4

function getColor({ open, close }: Candle) {
  if (close === open) return GRAY
  return close > open ? RISING : FALLING
}

/**
 * Candles with moving averages. The visible range scrolls by pixels; a tap pins a crosshair. All lengths are in CSS
 * pixels. Straight lines are aligned with device pixels.
 */
export class CandleChart {
  #candles: readonly Candle[] = []
  #averageLines: { length: number, color: string, values: (number | undefined)[] }[] = []
  #monthly = false

  #pixelRatio = 1
  /** The lengths in this file are for a chart that is 368 px wide. They are multiplied by this factor. */
  #scale = 1
  #width = 0
  #height = 0
  /** Edges of the plot. */
  #right = 0
  #bottom = 0
  #top = 0

  /** Distance of the newest candle from the right edge, while the user looks at older ones. */
  #scrollOffset = 0
  #pinned?: Point

  /**
   * With two legend lines, the day's prices are above the averages. With one, the pinned day's prices replace the
   * averages.
   */
  constructor(readonly pen: Pen, readonly legendLines: 1 | 2 = 1) {}

  resize(width: number, height: number, ratio: number) {
    this.#pixelRatio = ratio
    this.#scale = width / 368
    this.#width = width
    this.#height = height
    this.#updateLayout()
  }

  /** With `keepsPosition`, new prices keep the visible candles. Otherwise the chart starts at the newest one. */
  show(candles: readonly Candle[], { monthly = false, keepsPosition = false } = {}) {
    const addedCount = candles.length - this.#candles.length
    this.#candles = candles
    this.#averageLines = AVERAGES.map(({ length, color }) => ({ length, color, values: getMovingAverages(candles, length) }))
    this.#monthly = monthly
    if (!keepsPosition) {
      this.#scrollOffset = 0
      this.#pinned = undefined
    } else if (this.#scrollOffset) this.#scrollOffset += addedCount * this.#candleWidth // keeps older candles in place
    this.#updateLayout()
  }

  /** Returns false at either end of the candles. */
  move(distance: number) {
    const offset = this.#clampOffset(this.#scrollOffset + distance)
    if (offset === this.#scrollOffset) return false
    this.#scrollOffset = offset
    this.draw()
    return true
  }

  /** Pins the crosshair to the nearest candle. */
  pin({ x, y }: Point) {
    if (!this.#candles.length) return
    // At the right edge itself, the next candle begins, which isn't visible: hence -1.
    const candleX = this.#getX(this.#findCandleIndex(Math.min(this.#right - 1, Math.max(0, x))))
    this.#pinned = { x: Math.min(this.#right, Math.max(0, candleX)), y: Math.min(this.#bottom, Math.max(this.#top, y)) }
    this.draw()
  }

  /** Pins or removes the crosshair. Taps outside the plot are ignored. */
  tap(point: Point) {
    if (point.x < 0 || point.x > this.#right || point.y < this.#top || point.y > this.#bottom) return
    if (!this.#pinned) return this.pin(point)
    this.#pinned = undefined
    this.draw()
  }

  /** The candle that the legend describes. */
  get describedCandle(): Candle | undefined {
    return this.#candles[this.#pinned ? this.#findCandleIndex(this.#pinned.x) : this.#candles.length - 1]
  }

  /** Includes the gap to the next candle. */
  get #candleWidth() { return this.#right / Math.max(MIN_COLUMNS, Math.min(MAX_VISIBLE_CANDLES, this.#candles.length)) }

  /** The middle of a candle. */
  #getX = (index: number) => this.#right + this.#scrollOffset - (this.#candles.length - index - 0.5) * this.#candleWidth
  #findCandleIndex = (x: number) => Math.min(this.#candles.length - 1, Math.max(0, Math.floor((x - this.#getX(0)) / this.#candleWidth + 0.5)))
  #clampOffset = (offset: number) => Math.min(Math.max(0, this.#candles.length * this.#candleWidth - this.#right), Math.max(0, offset))

  /** The price axis is as wide as its longest label. */
  #updateLayout() {
    if (!this.#width) return
    this.#setFont(500)
    const maxPrice = this.#candles.reduce((max, { high }) => Math.max(max, high), 0)
    // An estimate: the labels of the axis have decimals only if the visible prices are close together.
    const texts = [formatNumber(maxPrice, maxPrice < 1000 ? 2 : 0), formatNumber(this.#candles.at(-1)?.close ?? 0)]
    this.#right = this.#width - Math.max(50 * this.#scale, ...texts.map(text => this.pen.measureText(text).width + 9 * this.#scale))
    this.#top = (this.legendLines === 2 ? 38 : 20) * this.#scale
    this.#bottom = this.#height - 28 * this.#scale
    this.#scrollOffset = this.#clampOffset(this.#scrollOffset)
    this.draw()
  }

  draw() {
    const { pen } = this
    const scale = this.#scale
    const right = this.#right
    const [top, bottom] = [this.#top, this.#bottom]
    pen.setTransform(this.#pixelRatio, 0, 0, this.#pixelRatio, 0, 0)
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, this.#width + 1, this.#height + 1) // the canvas may be a fraction of a pixel wider
    if (!this.#candles.length) return

    const firstIndex = this.#findCandleIndex(0)
    const lastIndex = this.#findCandleIndex(right)
    const visibleCandles = this.#candles.slice(firstIndex, lastIndex + 1)
    const lineStart = Math.max(0, firstIndex - 1) // the lines continue beyond both edges
    const visibleLines = this.#averageLines.map(({ color, values }) => ({ color, prices: values.slice(lineStart, lastIndex + 2) }))

    let highest = -Infinity
    let lowest = Infinity
    const includePrice = (price: number) => {
      if (price > highest) highest = price
      if (price < lowest) lowest = price
    }
    for (const { high, low } of visibleCandles) {
      includePrice(high)
      includePrice(low)
    }
    for (const { prices } of visibleLines) for (const price of prices) if (price !== undefined) includePrice(price)
    const span = highest - lowest || highest * 0.02 || 1 // never 0, also when all prices are equal
    if (highest === lowest) highest += span / 2 // moves a single price to the middle of the axis
    const margin = 4 * scale
    const plotHeight = bottom - top - margin * 2
    const getY = (price: number) => top + margin + (highest - price) / span * plotHeight
    const getPriceAt = (y: number) => highest - (y - top - margin) / plotHeight * span
    const formatAxisPrice = (price: number) => formatNumber(price, span < 40 ? 2 : 0) // labels that are close together need decimals

    // The labels of the newest price and the crosshair. Labels of grid lines that are too close to them are left out.
    const newest = this.#candles.at(-1)!
    const newestY = getY(newest.close)
    const priceLabels = [{ y: newestY, labelY: this.#clampLabel(newestY), text: formatNumber(newest.close), color: getColor(newest) }]
    if (this.#pinned) {
      const { y } = this.#pinned
      priceLabels.push({ y, labelY: this.#placeBeside(priceLabels[0]!.labelY, y), text: formatAxisPrice(getPriceAt(y)), color: CROSSHAIR_COLOR })
    }

    this.#setFont(500)
    for (let index = 0; index <= GRID_DIVISIONS; index++) {
      const y = top + index / GRID_DIVISIONS * (bottom - top)
      this.#drawLine(0, y, right, y, index % GRID_DIVISIONS ? '#EEF1F5' : '#E5E7EB')
      const labelY = Math.min(bottom - 5 * scale, Math.max(top + 5 * scale, y))
      if (priceLabels.every(label => Math.abs(label.labelY - labelY) >= 14 * scale)) this.#drawText(formatAxisPrice(getPriceAt(y)), right + 5 * scale, labelY, GRAY)
    }

    pen.save()
    pen.beginPath()
    pen.rect(0, 0, right, this.#height)
    pen.clip()
    const labelStep = Math.ceil((this.#monthly ? 64 : 54) * scale / this.#candleWidth) // leaves room for a date and a gap
    const pinnedX = this.#pinned?.x ?? -Infinity
    for (const [index, candle] of visibleCandles.entries()) {
      const x = this.#getX(firstIndex + index)
      this.#drawCandle(x, getY(candle.high), getY(candle.low), getY(Math.max(candle.open, candle.close)), getY(Math.min(candle.open, candle.close)), getColor(candle))
      // Counted from the newest candle, so that the labels stay when older candles are added. The first label is half a step away from it,
      // where a centred date has room.
      const distanceFromNewest = this.#candles.length - 1 - (firstIndex + index)
      const hasLabel = distanceFromNewest % labelStep === Math.floor(labelStep / 2)
      this.#drawLine(x, bottom, x, bottom + (hasLabel ? 6 : 3) * scale, TICK_COLOR)
      if (hasLabel && Math.abs(x - pinnedX) > 44 * scale) this.#drawDate(candle, x, GRAY) // the crosshair's date would cover closer ones
    }
    pen.lineWidth = 1.1 * scale
    pen.lineJoin = 'round'
    for (const { color, prices } of visibleLines) {
      pen.beginPath()
      for (const [index, price] of prices.entries()) if (price !== undefined) pen.lineTo(this.#getX(lineStart + index), getY(price))
      pen.strokeStyle = color
      pen.stroke()
    }
    pen.restore()

    if (this.#pinned) {
      this.#drawLine(this.#pinned.x, top, this.#pinned.x, bottom, CROSSHAIR_COLOR, true)
      this.#drawDate(this.describedCandle!, this.#pinned.x, '#fff', CROSSHAIR_COLOR)
    }
    for (const { y, labelY, text, color } of priceLabels) {
      if (y >= top && y <= bottom) this.#drawLine(0, y, right, y, color, true)
      this.#drawBox(right, labelY - 8 * scale, this.#width - right - 2 * scale, 16 * scale, color)
      this.#drawText(text, right + 5 * scale, labelY, '#fff')
    }
    this.#drawLegend()
  }

  #clampLabel = (y: number) => Math.min(this.#bottom - 8 * this.#scale, Math.max(this.#top + 8 * this.#scale, y))

  /** Position of a second label for `y` that doesn't cover the first. */
  #placeBeside(firstLabelY: number, y: number) {
    const preferred = this.#clampLabel(y)
    const minDistance = 17 * this.#scale
    if (Math.abs(preferred - firstLabelY) >= minDistance) return preferred
    const moved = preferred < firstLabelY ? firstLabelY - minDistance : firstLabelY + minDistance
    return this.#clampLabel(moved) === moved ? moved : firstLabelY * 2 - moved // the other side of the first label
  }

  #drawLegend() {
    const scale = this.#scale
    const index = this.#candles.indexOf(this.describedCandle!)
    const candle = this.describedCandle!
    const legendY = this.legendLines === 2 ? 7 * scale : 8 * scale
    if (this.legendLines === 2 || this.#pinned) {
      const color = getColor(candle)
      this.#setFont(600)
      this.#drawText(formatCandleDate(candle.time, this.#monthly), 1, legendY, LEGEND_COLOR)
      const start = (this.#monthly ? 54 : 42) * scale // after the date
      const prices = [['开', candle.open], ['高', candle.high], ['低', candle.low], ['收', candle.close]] as const
      const getColumnWidth = (decimals?: number) => Math.max(72 * scale, ...prices.map(([, price]) => this.pen.measureText(formatNumber(price, decimals)).width + 22 * scale))
      const fits = start + 4 * getColumnWidth() - 8 * scale <= this.#width // the last column needs no gap
      const decimals = fits ? undefined : 0 // a narrow screen has no room for the cents of a million
      const columnWidth = getColumnWidth(decimals)
      for (const [column, [name, price]] of prices.entries()) {
        const x = start + column * columnWidth
        this.#setFont(500)
        this.#drawText(name, x, legendY, GRAY)
        this.#setFont(600)
        this.#drawText(formatNumber(price, decimals), x + 15 * scale, legendY, color)
      }
    }
    if (this.legendLines === 1 && this.#pinned) return
    this.#setFont(500)
    let x = 1
    for (const { length, color, values } of this.#averageLines) {
      const mean = values[index]
      if (mean === undefined) continue
      const y = this.legendLines === 2 ? 25 * scale : legendY
      const text = `MA${length} ${formatNumber(mean, 2)}`
      this.#drawBox(x, y - scale, 8 * scale, 2 * scale, color)
      this.#drawText(text, x + 12 * scale, y, '#4B5563')
      x += 25 * scale + this.pen.measureText(text).width
    }
  }

  /** The wick is exactly in the middle of the body, in device pixels. */
  #drawCandle(x: number, high: number, low: number, bodyTop: number, bodyBottom: number, color: string) {
    const ratio = this.#pixelRatio
    const wickWidth = Math.max(1, Math.round(ratio * 0.8))
    /** Width of the body at each side of the wick. */
    const sideWidth = Math.max(0, Math.round((this.#candleWidth * 0.64 * ratio - wickWidth) / 2))
    const left = Math.round(x * ratio - wickWidth / 2)
    const fill = (start: number, width: number, above: number, below: number) => {
      const y = Math.round(above * ratio)
      this.pen.fillRect(start / ratio, y / ratio, width / ratio, Math.max(wickWidth, Math.round(below * ratio) - y) / ratio)
    }
    this.pen.fillStyle = color
    fill(left, wickWidth, high, low)
    fill(left - sideWidth, wickWidth + sideWidth * 2, bodyTop, bodyBottom)
  }

  /** A horizontal or vertical line. */
  #drawLine(x: number, y: number, toX: number, toY: number, color: string, dashed = false) {
    const ratio = this.#pixelRatio
    const width = Math.max(1, Math.round(ratio * 0.7)) / ratio
    const alignToPixel = (position: number) => Math.round((position - width / 2) * ratio) / ratio
    this.pen.fillStyle = color
    if (!dashed) {
      if (x === toX) this.pen.fillRect(alignToPixel(x), y, width, toY - y)
      else this.pen.fillRect(x, alignToPixel(y), toX - x, width)
      return
    }
    // Dashes of 3 px with gaps of 2 px. Only one of the loops runs.
    this.pen.beginPath()
    for (let dashX = x; dashX < toX; dashX += 5) this.pen.rect(dashX, alignToPixel(y), Math.min(3, toX - dashX), width)
    for (let dashY = y; dashY < toY; dashY += 5) this.pen.rect(alignToPixel(x), dashY, width, Math.min(3, toY - dashY))
    this.pen.fill()
  }

  #drawDate(candle: Candle, centerX: number, color: string, background?: string) {
    const text = formatCandleDate(candle.time, this.#monthly)
    const scale = this.#scale
    const width = this.pen.measureText(text).width
    const padding = background ? 6 * scale : 0
    const x = Math.min(this.#right - width - padding, Math.max(padding, centerX - width / 2))
    const y = this.#bottom + 14 * scale
    if (background) this.#drawBox(x - padding, y - 8 * scale, width + padding * 2, 16 * scale, background)
    this.#drawText(text, x, y, color)
  }

  #drawBox(x: number, y: number, width: number, height: number, color: string) {
    this.pen.beginPath()
    this.pen.roundRect(x, y, width, height, Math.min(height / 2, 3 * this.#scale))
    this.pen.fillStyle = color
    this.pen.fill()
  }

  #setFont(weight: 500 | 600) {
    this.pen.font = `${weight} ${Math.max(10, 11 * this.#scale)}px Barlow, -apple-system, "PingFang SC", "Noto Sans SC", sans-serif`
    this.pen.textBaseline = 'middle'
  }

  #drawText(text: string, x: number, y: number, color: string) {
    this.pen.fillStyle = color
    this.pen.fillText(text, x, y)
  }
}
