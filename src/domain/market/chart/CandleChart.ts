import { getMovingAverages, formatCandleDate } from '../candles'
import type { Candle } from '../candles'
import { formatNumber } from '../numbers'
import { ChartPen } from './ChartPen'
import type { CanvasContext, Point } from './ChartPen'

/** Moving averages. `length` is the number of candles. */
const AVERAGES = [
  { length: 5, color: '#2E6CF6' },
  { length: 10, color: '#FF9F1A' },
  { length: 20, color: '#7C3AED' },
]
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

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))

function getColor({ open, close }: Candle) {
  if (close === open) return GRAY
  return close > open ? RISING : FALLING
}

interface VisibleCandle {
  candle: Candle
  /** Among all candles. */
  index: number
  /** The middle. */
  x: number
}

/** A moving average in the visible range. */
interface VisibleLine {
  color: string
  points: { x: number; price: number }[]
}

/** Converts between prices and their `y`. All of `prices` are between `top` and `top + height`. */
function createPriceAxis(prices: readonly number[], top: number, height: number) {
  const lowest = Math.min(...prices)
  const highest = Math.max(...prices)
  const span = highest - lowest || highest * 0.02 || 1 // never 0, also when all prices are equal
  const topPrice = highest === lowest ? highest + span / 2 : highest // a single price is in the middle
  return {
    getY: (price: number) => top + ((topPrice - price) / span) * height,
    getPriceAt: (y: number) => topPrice - ((y - top) / height) * span,
    /** Labels that are close together need decimals. */
    format: (price: number) => formatNumber(price, span < 40 ? 2 : 0),
  }
}

type PriceAxis = ReturnType<typeof createPriceAxis>

/** A price on the axis, with a dashed line across the plot. */
interface PriceMark {
  y: number
  /** Middle of the label, which may be moved to stay visible. */
  labelY: number
  text: string
  color: string
}

/**
 * Candles with moving averages. The visible range scrolls by pixels; a tap pins a crosshair. All lengths are in CSS
 * pixels.
 */
export class CandleChart {
  #candles: readonly Candle[] = []
  #averageLines: { length: number; color: string; values: (number | undefined)[] }[] = []
  #monthly = false

  #pen: ChartPen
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
  constructor(
    context: CanvasContext,
    readonly legendLines: 1 | 2 = 1,
  ) {
    this.#pen = new ChartPen(context)
  }

  resize(width: number, height: number, ratio: number) {
    this.#scale = width / 368
    this.#pen.resize(this.#scale, ratio)
    this.#width = width
    this.#height = height
    this.#updateLayout()
  }

  /** With `keepsPosition`, new prices keep the visible candles. Otherwise the chart starts at the newest one. */
  show(candles: readonly Candle[], { monthly = false, keepsPosition = false } = {}) {
    const addedCount = candles.length - this.#candles.length
    const pinnedIndex = this.#findCandleIndex(this.#pinned?.x ?? 0)
    this.#candles = candles
    this.#averageLines = AVERAGES.map(({ length, color }) => ({
      length,
      color,
      values: getMovingAverages(candles, length),
    }))
    this.#monthly = monthly
    if (!keepsPosition) {
      this.#scrollOffset = 0
      this.#pinned = undefined
    } else if (this.#scrollOffset) {
      this.#scrollOffset += addedCount * this.#candleWidth // keeps older candles in place
    }
    if (this.#pinned) this.#pinned.x = this.#getX(pinnedIndex)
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
    const candleX = this.#getX(this.#findCandleIndex(clamp(x, 0, this.#right - 1)))
    this.#pinned = { x: clamp(candleX, 0, this.#right), y: clamp(y, this.#top, this.#bottom) }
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
  get #candleWidth() {
    return this.#right / clamp(this.#candles.length, MIN_COLUMNS, MAX_VISIBLE_CANDLES)
  }

  /** The middle of a candle. */
  #getX = (index: number) => this.#right + this.#scrollOffset - (this.#candles.length - index - 0.5) * this.#candleWidth

  #findCandleIndex(x: number) {
    const index = Math.floor((x - this.#getX(0)) / this.#candleWidth + 0.5)
    return clamp(index, 0, this.#candles.length - 1)
  }

  #clampOffset(offset: number) {
    const hiddenWidth = this.#candles.length * this.#candleWidth - this.#right
    return clamp(offset, 0, Math.max(0, hiddenWidth))
  }

  /** The price axis is as wide as its longest label. */
  #updateLayout() {
    if (!this.#width) return
    this.#pen.setFont(500)
    const maxPrice = this.#candles.reduce((max, { high }) => Math.max(max, high), 0)
    // An estimate: the labels of the axis have decimals only if the visible prices are close together.
    const texts = [formatNumber(maxPrice, maxPrice < 1000 ? 2 : 0), formatNumber(this.#candles.at(-1)?.close ?? 0)]
    const textWidths = texts.map(text => this.#pen.measure(text))
    this.#right = this.#width - Math.max(50 * this.#scale, ...textWidths.map(width => width + 9 * this.#scale))
    this.#top = (this.legendLines === 2 ? 38 : 20) * this.#scale
    this.#bottom = this.#height - 28 * this.#scale
    this.#scrollOffset = this.#clampOffset(this.#scrollOffset)
    this.draw()
  }

  draw() {
    this.#pen.clear(this.#width, this.#height)
    if (!this.#candles.length) return

    const candles = this.#getVisibleCandles()
    const lines = this.#getVisibleLines()
    const axis = this.#createPriceAxis(candles, lines)
    const marks = this.#getPriceMarks(axis)

    this.#pen.setFont(500)
    this.#drawGrid(axis, marks)
    // Candles at the edge don't cover the price axis.
    this.#pen.drawWithin(this.#right, this.#height, () => {
      for (const candle of candles) this.#drawCandle(candle, axis)
      this.#drawDates(candles)
      for (const { color, points } of lines) {
        const curve = points.map(({ x, price }) => ({ x, y: axis.getY(price) }))
        this.#pen.drawCurve(curve, color)
      }
    })
    this.#drawPinnedDate()
    for (const mark of marks) this.#drawPriceMark(mark)
    this.#drawLegend()
  }

  #getVisibleCandles(): VisibleCandle[] {
    const first = this.#findCandleIndex(0)
    const last = this.#findCandleIndex(this.#right)
    return this.#candles.slice(first, last + 1).map((candle, offset) => {
      const index = first + offset
      return { candle, index, x: this.#getX(index) }
    })
  }

  /** The lines continue beyond both edges, to the next candle. */
  #getVisibleLines(): VisibleLine[] {
    const first = Math.max(0, this.#findCandleIndex(0) - 1)
    const last = this.#findCandleIndex(this.#right) + 1
    return this.#averageLines.map(({ color, values }) => ({
      color,
      points: values
        .slice(first, last + 1)
        .flatMap((price, offset) => (price === undefined ? [] : { x: this.#getX(first + offset), price })),
    }))
  }

  #createPriceAxis(candles: readonly VisibleCandle[], lines: readonly VisibleLine[]) {
    const prices = candles.flatMap(({ candle }) => [candle.high, candle.low])
    const averages = lines.flatMap(({ points }) => points.map(({ price }) => price))
    const margin = 4 * this.#scale
    return createPriceAxis([...prices, ...averages], this.#top + margin, this.#bottom - this.#top - margin * 2)
  }

  /** The newest price, and the one at the crosshair. */
  #getPriceMarks(axis: PriceAxis): PriceMark[] {
    const newest = this.#candles.at(-1)!
    const newestY = axis.getY(newest.close)
    const newestMark = {
      y: newestY,
      labelY: this.#clampLabel(newestY),
      text: formatNumber(newest.close),
      color: getColor(newest),
    }
    if (!this.#pinned) return [newestMark]
    const { y } = this.#pinned
    const pinnedMark = {
      y,
      labelY: this.#placeBeside(newestMark.labelY, y),
      text: axis.format(axis.getPriceAt(y)),
      color: CROSSHAIR_COLOR,
    }
    return [newestMark, pinnedMark]
  }

  /** Horizontal lines with their prices. Leaves out prices that the labels of `marks` would cover. */
  #drawGrid(axis: PriceAxis, marks: readonly PriceMark[]) {
    const scale = this.#scale
    for (let index = 0; index <= GRID_DIVISIONS; index++) {
      const y = this.#top + (index / GRID_DIVISIONS) * (this.#bottom - this.#top)
      const isEdge = index === 0 || index === GRID_DIVISIONS
      this.#pen.drawLine(0, y, this.#right, y, isEdge ? '#E5E7EB' : '#EEF1F5')

      const labelY = clamp(y, this.#top + 5 * scale, this.#bottom - 5 * scale)
      const isCovered = marks.some(mark => Math.abs(mark.labelY - labelY) < 14 * scale)
      if (!isCovered) this.#pen.drawText(axis.format(axis.getPriceAt(y)), this.#right + 5 * scale, labelY, GRAY)
    }
  }

  /** A tick for each candle. Some have their date below it, with room for a gap. */
  #drawDates(candles: readonly VisibleCandle[]) {
    const scale = this.#scale
    const step = Math.ceil(((this.#monthly ? 64 : 54) * scale) / this.#candleWidth)
    const pinnedX = this.#pinned?.x ?? -Infinity
    for (const { candle, index, x } of candles) {
      // Counted from the newest candle, so that the dates stay when older candles are added. The first date is half a
      // step away from it, where a centred text has room.
      const distanceFromNewest = this.#candles.length - 1 - index
      const hasDate = distanceFromNewest % step === Math.floor(step / 2)
      this.#pen.drawLine(x, this.#bottom, x, this.#bottom + (hasDate ? 6 : 3) * scale, TICK_COLOR)

      const isCovered = Math.abs(x - pinnedX) <= 44 * scale // by the crosshair's date
      if (hasDate && !isCovered) this.#drawDate(candle, x, GRAY)
    }
  }

  /** The vertical line of the crosshair, with the date below it. */
  #drawPinnedDate() {
    if (!this.#pinned) return
    const { x } = this.#pinned
    this.#pen.drawLine(x, this.#top, x, this.#bottom, CROSSHAIR_COLOR, true)
    this.#drawDate(this.describedCandle!, x, '#fff', CROSSHAIR_COLOR)
  }

  /** The newest price may be outside the plot. Then only its label is drawn. */
  #drawPriceMark({ y, labelY, text, color }: PriceMark) {
    const scale = this.#scale
    const right = this.#right
    if (y >= this.#top && y <= this.#bottom) this.#pen.drawLine(0, y, right, y, color, true)
    this.#pen.drawBox(right, labelY - 8 * scale, this.#width - right - 2 * scale, 16 * scale, color)
    this.#pen.drawText(text, right + 5 * scale, labelY, '#fff')
  }

  #clampLabel = (y: number) => clamp(y, this.#top + 8 * this.#scale, this.#bottom - 8 * this.#scale)

  /** Position of a second label for `y` that doesn't cover the first. */
  #placeBeside(firstLabelY: number, y: number) {
    const preferred = this.#clampLabel(y)
    const minDistance = 17 * this.#scale
    if (Math.abs(preferred - firstLabelY) >= minDistance) return preferred
    const moved = preferred < firstLabelY ? firstLabelY - minDistance : firstLabelY + minDistance
    return this.#clampLabel(moved) === moved ? moved : firstLabelY * 2 - moved // the other side of the first label
  }

  #drawLegend() {
    const hasTwoLines = this.legendLines === 2
    if (hasTwoLines || this.#pinned) this.#drawLegendPrices((hasTwoLines ? 7 : 8) * this.#scale)
    if (hasTwoLines || !this.#pinned) this.#drawLegendAverages((hasTwoLines ? 25 : 8) * this.#scale)
  }

  #drawLegendPrices(y: number) {
    const scale = this.#scale
    const candle = this.describedCandle!
    const prices = [
      ['开', candle.open],
      ['高', candle.high],
      ['低', candle.low],
      ['收', candle.close],
    ] as const
    this.#pen.setFont(600)
    this.#pen.drawText(formatCandleDate(candle.time, this.#monthly), 1, y, LEGEND_COLOR)

    const start = (this.#monthly ? 54 : 42) * scale // after the date
    const getColumnWidth = (decimals?: number) => {
      const widths = prices.map(([, price]) => this.#pen.measure(formatNumber(price, decimals)))
      return Math.max(72 * scale, ...widths.map(width => width + 22 * scale))
    }
    const fits = start + 4 * getColumnWidth() - 8 * scale <= this.#width // the last column needs no gap
    const decimals = fits ? undefined : 0 // a narrow screen has no room for the cents of a million
    const columnWidth = getColumnWidth(decimals)
    for (const [column, [name, price]] of prices.entries()) {
      const x = start + column * columnWidth
      this.#pen.setFont(500)
      this.#pen.drawText(name, x, y, GRAY)
      this.#pen.setFont(600)
      this.#pen.drawText(formatNumber(price, decimals), x + 15 * scale, y, getColor(candle))
    }
  }

  #drawLegendAverages(y: number) {
    const scale = this.#scale
    const index = this.#candles.indexOf(this.describedCandle!)
    this.#pen.setFont(500)
    let x = 1
    for (const { length, color, values } of this.#averageLines) {
      const mean = values[index]
      if (mean === undefined) continue
      const text = `MA${length} ${formatNumber(mean, 2)}`
      this.#pen.drawBox(x, y - scale, 8 * scale, 2 * scale, color)
      this.#pen.drawText(text, x + 12 * scale, y, '#4B5563')
      x += 25 * scale + this.#pen.measure(text)
    }
  }

  /** The wick is exactly in the middle of the body, in device pixels. */
  #drawCandle({ candle, x }: VisibleCandle, axis: PriceAxis) {
    const ratio = this.#pen.pixelRatio
    const wickWidth = Math.max(1, Math.round(ratio * 0.8))
    /** Width of the body at each side of the wick. */
    const sideWidth = Math.max(0, Math.round((this.#candleWidth * 0.64 * ratio - wickWidth) / 2))
    const wickLeft = Math.round(x * ratio - wickWidth / 2)
    const fill = (topPrice: number, bottomPrice: number, left: number, width: number) => {
      const top = Math.round(axis.getY(topPrice) * ratio)
      const height = Math.round(axis.getY(bottomPrice) * ratio) - top
      this.#pen.fillPixels(left, top, width, Math.max(wickWidth, height), getColor(candle))
    }
    const { open, close, high, low } = candle
    fill(high, low, wickLeft, wickWidth)
    fill(Math.max(open, close), Math.min(open, close), wickLeft - sideWidth, wickWidth + sideWidth * 2)
  }

  #drawDate(candle: Candle, centerX: number, color: string, background?: string) {
    const text = formatCandleDate(candle.time, this.#monthly)
    const scale = this.#scale
    const width = this.#pen.measure(text)
    const padding = background ? 6 * scale : 0
    const x = clamp(centerX - width / 2, padding, this.#right - width - padding)
    const y = this.#bottom + 14 * scale
    if (background) this.#pen.drawBox(x - padding, y - 8 * scale, width + padding * 2, 16 * scale, background)
    this.#pen.drawText(text, x, y, color)
  }
}
