import { beforeEach, describe, expect, test } from 'vitest'
import type { Candle } from '../candles'
import { CandleChart } from './CandleChart'
import type { Pen } from './CandleChart'

const RED = '#E11D2F'
const GREEN = '#0A9F86'

/** Records everything drawn since the background was last filled. */
function createPen() {
  const drawn = { boxes: [] as { color: string, x: number, y: number, width: number, height: number }[], texts: [] as string[], labels: [] as { x: number, y: number }[] }
  const pen = {
    measureText: (text: string) => ({ width: text.length * 5 }),
    fillRect(x: number, y: number, width: number, height: number) {
      if (pen.fillStyle === '#fff') Object.assign(drawn, { boxes: [], texts: [], labels: [] })
      else drawn.boxes.push({ color: pen.fillStyle, x, y, width, height })
    },
    fillText: (text: string) => { drawn.texts.push(text) },
    roundRect: (x: number, y: number) => { drawn.labels.push({ x, y }) },
    fillStyle: '',
  }
  const nothing = () => {}
  const all = new Proxy(pen, { get: (target, name) => Reflect.get(target, name) ?? nothing })
  return { pen: all as unknown as Pen, drawn }
}

const day = (place: number) => new Date(Date.UTC(2026, 0, place + 1)).toISOString().slice(0, 10)
/** The price rises by 100 a day, from 10,000 on. */
const rising = (count: number): Candle[] => Array.from({ length: count }, (_, place) => {
  const open = 10_000 + place * 100
  return { time: day(place), open, close: open + 100, high: open + 150, low: open - 50 }
})

let chart: CandleChart
let drawn: ReturnType<typeof createPen>['drawn']

beforeEach(() => {
  const created = createPen()
  drawn = created.drawn
  chart = new CandleChart(created.pen, 2)
  chart.resize(368, 200, 2)
})

const LEVEL = '#6B7280'
/** Bodies are wider than wicks and dashes. */
const bodies = () => drawn.boxes.filter(({ color, width }) => width > 4 && [RED, GREEN, LEVEL].includes(color))
const RIGHT = 368 - 50

describe('What is drawn', () => {
  test('a candle has its colour, its height, and its wick in the middle', () => {
    chart.show([
      { time: '2026-06-01', open: 100, close: 200, high: 200, low: 100 },
      { time: '2026-06-02', open: 200, close: 150, high: 200, low: 150 },
      { time: '2026-06-03', open: 150, close: 150, high: 200, low: 100 },
    ])
    expect(bodies().map(({ color }) => color)).toEqual([RED, GREEN, LEVEL])
    const [rise, fall, level] = bodies()
    expect(fall!.height).toBeCloseTo(rise!.height / 2, 0)
    expect(fall!.y).toBe(rise!.y)
    expect(level!.height).toBeLessThan(2)
    const wick = drawn.boxes.find(({ color, x, width }) => color === LEVEL && width <= 1 && Math.abs(x + width / 2 - level!.x - level!.width / 2) < 0.01)
    expect(wick!.height).toBeCloseTo(rise!.height, 0)
    for (const { x, width } of bodies()) expect({ x: x * 2 % 1, width: width * 2 % 1 }).toEqual({ x: 0, width: 0 }) // whole device pixels
  })

  test('few candles leave room, many fill the plot up to its edge', () => {
    chart.show(rising(3))
    expect(bodies().map(({ x, width }) => Math.round((x + width / 2) / RIGHT * 10))).toEqual([5, 7, 9])
    chart.show(rising(100))
    expect(bodies()).toHaveLength(30)
    const { x, width } = bodies().at(-1)!
    expect(x + width / 2).toBeCloseTo(RIGHT * 59 / 60, 0)
  })

  test('the newest candle is told with its averages', () => {
    chart.show(rising(100))
    expect(drawn.texts).toEqual(expect.arrayContaining(['04-10', '19,900', '20,050', '19,850', '20,000', 'MA5 19,800.00', 'MA10 19,550.00', 'MA20 19,050.00']))
  })
})

describe('The window', () => {
  const oldest = () => {
    chart.tap({ x: 3, y: 100 })
    const { time } = chart.describedCandle!
    chart.tap({ x: 3, y: 100 })
    return time
  }

  test('moves by pixels between the oldest and the newest candle, and its prices fit what is in sight', () => {
    chart.show(rising(100))
    expect(chart.move(-20)).toBe(false)
    const highest = bodies().at(-1)!.y
    expect(chart.move(RIGHT / 30 * 2)).toBe(true)
    expect(oldest()).toBe(day(68))
    expect(bodies().at(-1)!.y).toBeCloseTo(highest, 0)
    chart.move(10_000)
    expect(oldest()).toBe(day(0))
    expect(chart.move(1)).toBe(false)
  })

  test('stays where it is when a price changes or a day is added, and starts anew with another range', () => {
    chart.show(rising(100))
    chart.move(RIGHT / 30 * 20)
    const before = oldest()
    chart.show(rising(101), { sameRange: true })
    expect(oldest()).toBe(before)
    chart.show(rising(101))
    expect(oldest()).toBe(day(71))
  })
})

describe('The crosshair', () => {
  test('tells the candle under it, and stays in its place while the candles move', () => {
    chart.show(rising(100))
    chart.tap({ x: RIGHT / 2, y: 100 })
    expect(chart.describedCandle!.time).toBe(day(85))
    chart.move(RIGHT / 30 * 5)
    expect(chart.describedCandle!.time).toBe(day(80))
    expect(drawn.texts.filter(text => text === day(80).slice(5))).toHaveLength(2) // in the title and below the plot
    chart.tap({ x: 10, y: 100 })
    expect(chart.describedCandle!.time).toBe(day(99))
  })

  test('never covers the latest price with its own', () => {
    chart.show(rising(100))
    for (let y = 40; y < 170; y += 5) {
      chart.tap({ x: 100, y })
      const [latest, own] = drawn.labels.filter(({ x }) => x === RIGHT)
      expect(Math.abs(latest!.y - own!.y)).toBeGreaterThan(16)
      chart.tap({ x: 100, y })
    }
  })

  test('isn\'t moved by a tap beside the plot', () => {
    chart.show(rising(100))
    chart.tap({ x: 360, y: 100 })
    chart.tap({ x: 100, y: 190 })
    expect(chart.describedCandle!.time).toBe(day(99))
  })
})
