import { beforeEach, describe, expect, test } from 'vitest'
import type { Candle } from '../candles'
import { CandleChart } from './CandleChart'
import type { CanvasContext } from './ChartPen'

const RED = '#E11D2F'
const GREEN = '#0A9F86'
const GRAY = '#6B7280'

interface Point {
  x: number
  y: number
}

/** `labels` are the rounded boxes behind texts, `lines` the moving averages. */
const createDrawing = () => ({
  boxes: [] as (Point & { color: string; width: number; height: number })[],
  texts: [] as (Point & { text: string })[],
  labels: [] as Point[],
  lines: [] as Point[][],
})

/** Records everything drawn since the background was last filled. */
function createContext() {
  const drawn = createDrawing()
  let path: Point[] = []
  const context = {
    measureText: (text: string) => ({ width: text.length * 5 }),
    fillRect(x: number, y: number, width: number, height: number) {
      if (context.fillStyle === '#fff') Object.assign(drawn, createDrawing())
      else drawn.boxes.push({ color: context.fillStyle, x, y, width, height })
    },
    fillText: (text: string, x: number, y: number) => {
      drawn.texts.push({ text, x, y })
    },
    roundRect: (x: number, y: number) => {
      drawn.labels.push({ x, y })
    },
    beginPath: () => {
      path = []
    },
    lineTo: (x: number, y: number) => {
      path.push({ x, y })
    },
    stroke: () => {
      drawn.lines.push(path)
    },
    fillStyle: '',
  }
  const ignore = () => {}
  const completeContext = new Proxy(context, { get: (target, name) => Reflect.get(target, name) ?? ignore })
  return { context: completeContext as unknown as CanvasContext, drawn }
}

const getDay = (index: number) => new Date(Date.UTC(2026, 0, index + 1)).toISOString().slice(0, 10)
/** The price rises by 100 a day, from 10,000 on. */
const createRisingCandles = (count: number): Candle[] =>
  Array.from({ length: count }, (_, index) => {
    const open = 10_000 + index * 100
    return { time: getDay(index), open, close: open + 100, high: open + 150, low: open - 50 }
  })

let chart: CandleChart
let drawn: ReturnType<typeof createContext>['drawn']

beforeEach(() => {
  const created = createContext()
  drawn = created.drawn
  chart = new CandleChart(created.context, 2) // two legend lines
  chart.resize(368, 200, 2) // two device pixels per pixel
})

/** The bodies of the candles. They are wider than wicks and dashes. */
const getBodies = () => drawn.boxes.filter(({ color, width }) => width > 4 && [RED, GREEN, GRAY].includes(color))
/** Right edge of the plot, where the price axis begins. */
const RIGHT = 368 - 50

describe('drawing', () => {
  test('draws a candle in its colour and height, with the wick in the middle', () => {
    chart.show([
      { time: '2026-06-01', open: 100, close: 200, high: 200, low: 100 },
      { time: '2026-06-02', open: 200, close: 150, high: 200, low: 150 },
      { time: '2026-06-03', open: 150, close: 150, high: 200, low: 100 },
    ])
    expect(getBodies().map(({ color }) => color)).toEqual([RED, GREEN, GRAY])
    const [rising, falling, unchanged] = getBodies()
    expect(falling!.height).toBeCloseTo(rising!.height / 2, 0)
    expect(falling!.y).toBe(rising!.y)
    expect(unchanged!.height).toBeLessThan(2)
    const getCenter = ({ x, width }: { x: number; width: number }) => x + width / 2
    const wick = drawn.boxes.find(
      box => box.color === GRAY && box.width <= 1 && Math.abs(getCenter(box) - getCenter(unchanged!)) < 0.01,
    )
    expect(wick!.height).toBeCloseTo(rising!.height, 0)
    for (const { x, width } of getBodies())
      expect({ x: (x * 2) % 1, width: (width * 2) % 1 }).toEqual({ x: 0, width: 0 }) // whole device pixels
  })

  test('leaves space for few candles, and fills the plot with many', () => {
    chart.show(createRisingCandles(3))
    // The middles of the last three of five columns, in tenths of the width.
    expect(getBodies().map(({ x, width }) => Math.round(((x + width / 2) / RIGHT) * 10))).toEqual([5, 7, 9])
    chart.show(createRisingCandles(100))
    expect(getBodies()).toHaveLength(30)
    const { x, width } = getBodies().at(-1)!
    expect(x + width / 2).toBeCloseTo((RIGHT * 59) / 60, 0) // the middle of the last of 30 columns
  })

  test('shows the prices and averages of the newest candle', () => {
    chart.show(createRisingCandles(100))
    // Its date, open, high, low and close, then the averages of the last 5, 10 and 20 closing prices.
    const texts = ['04-10', '19,900', '20,050', '19,850', '20,000', 'MA5 19,800.00', 'MA10 19,550.00', 'MA20 19,050.00']
    expect(drawn.texts.map(({ text }) => text)).toEqual(expect.arrayContaining(texts))
  })

  test('draws the averages at the height of their price, from the first candle that has one', () => {
    chart.show(createRisingCandles(7))
    expect(drawn.lines.map(points => points.length)).toEqual([3, 0, 0]) // of the last 5, 10 and 20 closing prices
    expect(drawn.lines[0]!.at(-1)!.y).toBeCloseTo(getBodies().at(-3)!.y, 0) // the middle one of five rising prices
    chart.show(createRisingCandles(100))
    // Of 30 visible candles, and one beyond the left edge.
    expect(drawn.lines.map(points => points.length)).toEqual([31, 31, 31])
  })
})

describe('scrolling', () => {
  /** Date of the first visible candle. */
  const getOldestDay = () => {
    chart.tap({ x: 3, y: 100 })
    const { time } = chart.describedCandle!
    chart.tap({ x: 3, y: 100 }) // removes the crosshair again
    return time
  }

  test('scrolls between the oldest and the newest candle, and fits the price axis to the visible ones', () => {
    chart.show(createRisingCandles(100))
    expect(chart.move(-20)).toBe(false)
    const highest = getBodies().at(-1)!.y
    expect(chart.move((RIGHT / 30) * 2)).toBe(true) // by two candles
    expect(getOldestDay()).toBe(getDay(68))
    expect(getBodies().at(-1)!.y).toBeCloseTo(highest, 0)
    chart.move(10_000)
    expect(getOldestDay()).toBe(getDay(0))
    expect(chart.move(1)).toBe(false)
  })

  test('with `keepsPosition`, shows the same candles after a day is added; otherwise starts at the newest one', () => {
    chart.show(createRisingCandles(100))
    chart.move((RIGHT / 30) * 20)
    const before = getOldestDay()
    chart.show(createRisingCandles(101), { keepsPosition: true })
    expect(getOldestDay()).toBe(before)
    chart.show(createRisingCandles(101))
    expect(getOldestDay()).toBe(getDay(71))
  })
})

describe('the crosshair', () => {
  test('describes the candle below it, and stays in place while the candles scroll', () => {
    chart.show(createRisingCandles(100))
    chart.tap({ x: RIGHT / 2, y: 100 })
    expect(chart.describedCandle!.time).toBe(getDay(85))
    chart.move((RIGHT / 30) * 5)
    expect(chart.describedCandle!.time).toBe(getDay(80))
    // In the legend and below the plot.
    expect(drawn.texts.filter(({ text }) => text === getDay(80).slice(5))).toHaveLength(2)
    chart.tap({ x: 10, y: 100 }) // removes the crosshair: then the newest candle is described
    expect(chart.describedCandle!.time).toBe(getDay(99))
  })

  test.each([10, 40])('stays at its candle when a day is added to %d', count => {
    chart.show(createRisingCandles(count))
    chart.tap({ x: 250, y: 100 })
    const { time } = chart.describedCandle!
    chart.show(createRisingCandles(count + 1), { keepsPosition: true })
    expect(chart.describedCandle!.time).toBe(time)
  })

  test('never covers the label of the latest price with its own', () => {
    chart.show(createRisingCandles(100))
    for (let y = 40; y < 170; y += 5) {
      chart.tap({ x: 100, y })
      const [latestLabel, ownLabel] = drawn.labels.filter(({ x }) => x === RIGHT)
      expect(Math.abs(latestLabel!.y - ownLabel!.y)).toBeGreaterThan(16) // the height of a label
      chart.tap({ x: 100, y }) // removes the crosshair again
    }
  })

  test('leaves out the prices and dates that its labels would cover', () => {
    const getSmallestGap = (positions: number[]) => {
      const sorted = positions.toSorted((a, b) => a - b)
      return Math.min(...sorted.slice(1).map((position, index) => position - sorted[index]!))
    }
    chart.show(createRisingCandles(100))
    for (let y = 40; y < 170; y += 5) {
      chart.tap({ x: y * 1.8, y })
      const prices = drawn.texts.filter(({ x }) => x === RIGHT + 5)
      const dates = drawn.texts.filter(text => text.y === 200 - 14)
      expect(getSmallestGap(prices.map(price => price.y))).toBeGreaterThanOrEqual(14) // the height of a price
      expect(getSmallestGap(dates.map(({ x }) => x))).toBeGreaterThan(25) // the width of a date
      chart.tap({ x: 100, y }) // removes the crosshair again
    }
  })

  test('ignores taps beside the plot', () => {
    chart.show(createRisingCandles(100))
    chart.tap({ x: 360, y: 100 }) // on the price axis
    chart.tap({ x: 100, y: 190 }) // on the dates
    expect(chart.describedCandle!.time).toBe(getDay(99))
  })
})
