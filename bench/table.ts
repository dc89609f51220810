import { test } from '@playwright/test'
import type { Reporter, TestCase, TestResult } from '@playwright/test/reporter'

interface Row {
  what: string
  /** One figure for each time that it was measured. */
  figures: number[]
  /** "100 ms"; only the unit where nothing is demanded. */
  limit: string
}

/** Puts a row into the table of the run. */
export function tell(what: string, figures: number[], limit: string) {
  test.info().annotations.push({ type: 'row', description: JSON.stringify({ what, figures, limit } satisfies Row) })
}

const format = (figure: number) => figure.toFixed(Math.abs(figure) < 10 ? 1 : 0)
const line = (...[what, ...columns]: string[]) => console.log(`  ${what!.padEnd(62)}${columns.map(column => column.padStart(11)).join('')}`)

/** Prints each measure with its limit. Whether a time is good is for people to judge: other work slows this machine too. */
export default class Table implements Reporter {
  private hasGap = false

  onBegin() {
    line('', 'best', 'median', 'worst', 'limit')
  }

  onTestEnd({ title }: TestCase, { annotations, errors }: TestResult) {
    console.log(title)
    const rows = annotations.filter(({ type }) => type === 'row').map(({ description }) => JSON.parse(description!) as Row)
    for (const { what, figures, limit } of rows) {
      const sorted = figures.toSorted((one, other) => one - other)
      line(what, ...[sorted[0]!, sorted[sorted.length >> 1]!, sorted.at(-1)!].map(format), limit)
    }
    if (rows.length) return
    this.hasGap = true
    console.log(`  could not be measured: ${errors[0]?.message ?? 'it said nothing'}`)
  }

  async onEnd() {
    return { status: this.hasGap ? 'failed' as const : 'passed' as const }
  }
}
