import { averages, shortDay } from '../candles'
import type { Candle } from '../candles'
import { formatFigure } from '../figures'

/** The parts of a canvas context that the chart uses. */
export type Pen = Pick<CanvasRenderingContext2D, 'fillStyle' | 'strokeStyle' | 'lineWidth' | 'lineJoin' | 'font' | 'textBaseline' | 'setTransform' | 'fillRect' | 'fillText' | 'measureText'
  | 'save' | 'restore' | 'beginPath' | 'rect' | 'roundRect' | 'clip' | 'fill' | 'moveTo' | 'lineTo' | 'stroke'>

interface Point { x: number, y: number }

const AVERAGES = [{ length: 5, color: '#2E6CF6' }, { length: 10, color: '#FF9F1A' }, { length: 20, color: '#7C3AED' }]
const RISING = '#E11D2F'
const FALLING = '#0A9F86'
const LEVEL = '#6B7280'
const INK = '#15171A'
const DARK = '#374151'
const TICK = '#9CA3AF'

/** Number of visible candles, if there are as many. */
const VISIBLE_CANDLES = 30
const DIVISIONS = 4

function colorOf({ open, close }: Candle) {
  if (close === open) return LEVEL
  return close > open ? RISING : FALLING
}

/**
 * Candles with moving averages. The visible range scrolls by pixels; a tap pins a crosshair. All lengths are in CSS
 * pixels. Straight lines are aligned with device pixels.
 */
export class CandleChart {
  #candles: readonly Candle[] = []
  #lines: { length: number, color: string, values: (number | undefined)[] }[] = []
  #monthly = false

  #ratio = 1
  /** Scale of the lengths below, which are for a phone with a width of 390 px. */
  #unit = 1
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
   * With two title lines, the day's prices are above the averages. With one, the pinned day's prices replace the
   * averages.
   */
  constructor(readonly pen: Pen, readonly titleLines: 1 | 2 = 1) {}

  resize(width: number, height: number, ratio: number) {
    this.#ratio = ratio
    this.#unit = width / 368
    this.#width = width
    this.#height = height
    this.#layout()
  }

  /** With `sameRange`, new prices keep the visible candles. Otherwise the chart starts at the newest one. */
  show(candles: readonly Candle[], { monthly = false, sameRange = false } = {}) {
    const added = candles.length - this.#candles.length
    this.#candles = candles
    this.#lines = AVERAGES.map(({ length, color }) => ({ length, color, values: averages(candles, length) }))
    this.#monthly = monthly
    if (!sameRange) {
      this.#scrollOffset = 0
      this.#pinned = undefined
    } else if (this.#scrollOffset) this.#scrollOffset += added * this.#step // keeps older candles in place
    this.#layout()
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
    const middle = this.#xOf(this.#candleAt(Math.min(this.#right - 1, Math.max(0, x))))
    this.#pinned = { x: Math.min(this.#right, Math.max(0, middle)), y: Math.min(this.#bottom, Math.max(this.#top, y)) }
    this.draw()
  }

  /** Pins or removes the crosshair. Taps outside the plot are ignored. */
  tap(point: Point) {
    if (point.x < 0 || point.x > this.#right || point.y < this.#top || point.y > this.#bottom) return
    if (!this.#pinned) return this.pin(point)
    this.#pinned = undefined
    this.draw()
  }

  /** The candle that the title describes. */
  get describedCandle(): Candle | undefined {
    return this.#candles[this.#pinned ? this.#candleAt(this.#pinned.x) : this.#candles.length - 1]
  }

  get #step() { return this.#right / Math.max(5, Math.min(VISIBLE_CANDLES, this.#candles.length)) }

  #xOf = (index: number) => this.#right + this.#scrollOffset - (this.#candles.length - index - 0.5) * this.#step
  #candleAt = (x: number) => Math.min(this.#candles.length - 1, Math.max(0, Math.floor((x - this.#xOf(0)) / this.#step + 0.5)))
  #clampOffset = (offset: number) => Math.min(Math.max(0, this.#candles.length * this.#step - this.#right), Math.max(0, offset))

  /** The price axis is as wide as its longest label. */
  #layout() {
    if (!this.#width) return
    this.#setFont(500)
    const longest = this.#candles.reduce((most, { high }) => Math.max(most, high), 0)
    const texts = [formatFigure(longest, longest < 1000 ? 2 : 0), formatFigure(this.#candles.at(-1)?.close ?? 0)]
    this.#right = this.#width - Math.max(50 * this.#unit, ...texts.map(text => this.pen.measureText(text).width + 9 * this.#unit))
    this.#top = (this.titleLines === 2 ? 38 : 20) * this.#unit
    this.#bottom = this.#height - 28 * this.#unit
    this.#scrollOffset = this.#clampOffset(this.#scrollOffset)
    this.draw()
  }

  draw() {
    const { pen } = this
    const unit = this.#unit
    const right = this.#right
    const [top, bottom] = [this.#top, this.#bottom]
    pen.setTransform(this.#ratio, 0, 0, this.#ratio, 0, 0)
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, this.#width + 1, this.#height + 1) // the canvas may be a fraction of a pixel wider
    if (!this.#candles.length) return

    const first = this.#candleAt(0)
    const last = this.#candleAt(right)
    const visibleCandles = this.#candles.slice(first, last + 1)
    const visibleLines = this.#lines.map(({ color, values }) => ({ color, points: values.slice(Math.max(0, first - 1), last + 2), from: Math.max(0, first - 1) }))

    let highest = -Infinity
    let lowest = Infinity
    const includePrice = (price = highest) => {
      if (price > highest) highest = price
      if (price < lowest) lowest = price
    }
    for (const { high, low } of visibleCandles) {
      includePrice(high)
      includePrice(low)
    }
    for (const { points } of visibleLines) for (const price of points) if (price !== undefined) includePrice(price)
    const span = highest - lowest || highest * 0.02 || 1
    if (highest === lowest) highest += span / 2
    const margin = 4 * unit
    const plotHeight = bottom - top - margin * 2
    const yOf = (price: number) => top + margin + (highest - price) / span * plotHeight
    const priceAt = (y: number) => highest - (y - top - margin) / plotHeight * span
    const toText = (price: number) => formatFigure(price, span < 40 ? 2 : 0)

    // The newest price and the crosshair have priority: other labels too close to them are left out.
    const newest = this.#candles.at(-1)!
    const newestY = yOf(newest.close)
    const tags = [{ y: newestY, middle: this.#clampLabel(newestY), text: formatFigure(newest.close), color: colorOf(newest) }]
    if (this.#pinned) {
      const { y } = this.#pinned
      tags.push({ y, middle: this.#avoidLabel(tags[0]!.middle, y), text: toText(priceAt(y)), color: DARK })
    }

    this.#setFont(500)
    for (let part = 0; part <= DIVISIONS; part++) {
      const y = top + part / DIVISIONS * (bottom - top)
      this.#line(0, y, right, y, part % DIVISIONS ? '#EEF1F5' : '#E5E7EB')
      const middle = Math.min(bottom - 5 * unit, Math.max(top + 5 * unit, y))
      if (tags.every(tag => Math.abs(tag.middle - middle) >= 14 * unit)) this.#text(toText(priceAt(y)), right + 5 * unit, middle, LEVEL)
    }

    pen.save()
    pen.beginPath()
    pen.rect(0, 0, right, this.#height)
    pen.clip()
    const labelStep = Math.ceil((this.#monthly ? 64 : 54) * unit / this.#step)
    const pinnedLabel = this.#pinned?.x ?? -Infinity
    for (const [index, candle] of visibleCandles.entries()) {
      const x = this.#xOf(first + index)
      this.#candle(x, yOf(candle.high), yOf(candle.low), yOf(Math.max(candle.open, candle.close)), yOf(Math.min(candle.open, candle.close)), colorOf(candle))
      // Counted from the newest candle, so that the labels stay when older candles are added.
      const hasLabel = (this.#candles.length - 1 - first - index) % labelStep === Math.floor(labelStep / 2)
      this.#line(x, bottom, x, bottom + (hasLabel ? 6 : 3) * unit, TICK)
      if (hasLabel && Math.abs(x - pinnedLabel) > 44 * unit) this.#drawDay(candle, x, LEVEL)
    }
    pen.lineWidth = 1.1 * unit
    pen.lineJoin = 'round'
    for (const { color, points, from } of visibleLines) {
      pen.beginPath()
      for (const [index, price] of points.entries()) if (price !== undefined) pen.lineTo(this.#xOf(from + index), yOf(price))
      pen.strokeStyle = color
      pen.stroke()
    }
    pen.restore()

    if (this.#pinned) {
      this.#line(this.#pinned.x, top, this.#pinned.x, bottom, DARK, true)
      this.#drawDay(this.describedCandle!, this.#pinned.x, '#fff', DARK)
    }
    for (const { y, middle, text, color } of tags) {
      if (y >= top && y <= bottom) this.#line(0, y, right, y, color, true)
      this.#box(right, middle - 8 * unit, this.#width - right - 2 * unit, 16 * unit, color)
      this.#text(text, right + 5 * unit, middle, '#fff')
    }
    this.#title()
  }

  #clampLabel = (y: number) => Math.min(this.#bottom - 8 * this.#unit, Math.max(this.#top + 8 * this.#unit, y))

  /** Position of a second label for `y` that doesn't cover the first. */
  #avoidLabel(first: number, y: number) {
    const preferred = this.#clampLabel(y)
    const minDistance = 17 * this.#unit
    if (Math.abs(preferred - first) >= minDistance) return preferred
    const moved = preferred < first ? first - minDistance : first + minDistance
    return this.#clampLabel(moved) === moved ? moved : first * 2 - moved
  }

  #title() {
    const unit = this.#unit
    const index = this.#candles.indexOf(this.describedCandle!)
    const candle = this.describedCandle!
    const titleY = this.titleLines === 2 ? 7 * unit : 8 * unit
    if (this.titleLines === 2 || this.#pinned) {
      const color = colorOf(candle)
      this.#setFont(600)
      this.#text(shortDay(candle.time, this.#monthly), 1, titleY, INK)
      const start = (this.#monthly ? 54 : 42) * unit
      const prices = [['开', candle.open], ['高', candle.high], ['低', candle.low], ['收', candle.close]] as const
      const measure = (decimals?: number) => Math.max(72 * unit, ...prices.map(([, price]) => this.pen.measureText(formatFigure(price, decimals)).width + 22 * unit))
      const fits = start + 4 * measure() - 8 * unit <= this.#width
      const decimals = fits ? undefined : 0 // a narrow screen has no room for the cents of a million
      const step = measure(decimals)
      for (const [column, [name, price]] of prices.entries()) {
        const x = column * step + start
        this.#setFont(500)
        this.#text(name, x, titleY, LEVEL)
        this.#setFont(600)
        this.#text(formatFigure(price, decimals), x + 15 * unit, titleY, color)
      }
    }
    if (this.titleLines === 1 && this.#pinned) return
    this.#setFont(500)
    let x = 1
    for (const { length, color, values } of this.#lines) {
      const mean = values[index]
      if (mean === undefined) continue
      const y = this.titleLines === 2 ? 25 * unit : titleY
      const text = `MA${length} ${formatFigure(mean, 2)}`
      this.#box(x, y - unit, 8 * unit, 2 * unit, color)
      this.#text(text, x + 12 * unit, y, '#4B5563')
      x += 25 * unit + this.pen.measureText(text).width
    }
  }

  /** The wick is exactly in the middle of the body, in device pixels. */
  #candle(x: number, high: number, low: number, from: number, to: number, color: string) {
    const ratio = this.#ratio
    const wick = Math.max(1, Math.round(ratio * 0.8))
    const half = Math.max(0, Math.round((this.#step * 0.64 * ratio - wick) / 2))
    const left = Math.round(x * ratio - wick / 2)
    const fill = (start: number, width: number, above: number, below: number) => {
      const y = Math.round(above * ratio)
      this.pen.fillRect(start / ratio, y / ratio, width / ratio, Math.max(wick, Math.round(below * ratio) - y) / ratio)
    }
    this.pen.fillStyle = color
    fill(left, wick, high, low)
    fill(left - half, wick + half * 2, from, to)
  }

  /** A horizontal or vertical line. */
  #line(x: number, y: number, toX: number, toY: number, color: string, dashed = false) {
    const ratio = this.#ratio
    const width = Math.max(1, Math.round(ratio * 0.7)) / ratio
    const sharp = (position: number) => Math.round((position - width / 2) * ratio) / ratio
    this.pen.fillStyle = color
    if (!dashed) return this.pen.fillRect(x === toX ? sharp(x) : x, y === toY ? sharp(y) : y, toX - x || width, toY - y || width)
    this.pen.beginPath()
    for (let at = x; at < toX; at += 5) this.pen.rect(at, sharp(y), Math.min(3, toX - at), width)
    for (let at = y; at < toY; at += 5) this.pen.rect(sharp(x), at, width, Math.min(3, toY - at))
    this.pen.fill()
  }

  #drawDay(candle: Candle, middle: number, color: string, background?: string) {
    const text = shortDay(candle.time, this.#monthly)
    const unit = this.#unit
    const width = this.pen.measureText(text).width
    const edge = background ? 6 * unit : 0
    const x = Math.min(this.#right - width - edge, Math.max(edge, middle - width / 2))
    const y = this.#bottom + 14 * unit
    if (background) this.#box(x - edge, y - 8 * unit, width + edge * 2, 16 * unit, background)
    this.#text(text, x, y, color)
  }

  #box(x: number, y: number, width: number, height: number, color: string) {
    this.pen.beginPath()
    this.pen.roundRect(x, y, width, height, Math.min(height / 2, 3 * this.#unit))
    this.pen.fillStyle = color
    this.pen.fill()
  }

  #setFont(weight: 500 | 600) {
    this.pen.font = `${weight} ${Math.max(10, 11 * this.#unit)}px Barlow, -apple-system, "PingFang SC", "Noto Sans SC", sans-serif`
    this.pen.textBaseline = 'middle'
  }

  #text(text: string, x: number, y: number, color: string) {
    this.pen.fillStyle = color
    this.pen.fillText(text, x, y)
  }
}
