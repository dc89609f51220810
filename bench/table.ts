import { test } from '@playwright/test'
import type { FullResult, Reporter, TestCase, TestResult } from '@playwright/test/reporter'

interface Row {
  what: string
  /** One figure for each time that it was measured. */
  figures: number[]
  limit: number
  unit: string
}

/** Puts a row into the table of the run. */
export function tell(what: string, figures: number[], limit: number, unit = 'ms') {
  test.info().annotations.push({ type: 'row', description: JSON.stringify({ what, figures, limit, unit } satisfies Row) })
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
    for (const { what, figures, limit, unit } of rows) {
      const sorted = figures.toSorted((one, other) => one - other)
      line(what, ...[sorted[0]!, sorted[sorted.length >> 1]!, sorted.at(-1)!].map(format), `${limit} ${unit}`)
    }
    if (rows.length) return
    this.hasGap = true
    console.log(`  could not be measured: ${errors[0]?.message ?? 'it said nothing'}`)
  }

  onEnd(): { status: FullResult['status'] } {
    return { status: this.hasGap ? 'failed' : 'passed' }
  }
}
