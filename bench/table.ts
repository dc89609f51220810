import { test } from '@playwright/test'
import type { Reporter, TestCase, TestResult } from '@playwright/test/reporter'

interface Row {
  label: string
  /** One value per measurement. */
  values: number[]
  /** Such as "100 ms", or only the unit if there is no limit. */
  limit: string
}

/** Adds a row to the printed table, below the title of the running test. */
export function addRow(label: string, values: number[], limit: string) {
  test.info().annotations.push({ type: 'row', description: JSON.stringify({ label, values, limit } satisfies Row) })
}

const format = (value: number) => value.toFixed(Math.abs(value) < 10 ? 1 : 0)
const printRow = (label: string, ...columns: string[]) =>
  console.log(`  ${label.padEnd(62)}${columns.map(column => column.padStart(11)).join('')}`)

/**
 * Prints all measurements with their limits. A value above its limit doesn't fail the run, because other programs slow
 * the machine down, too.
 */
export default class Table implements Reporter {
  private hasFailedTest = false

  onBegin() {
    printRow('', 'best', 'median', 'worst', 'limit')
  }

  onTestEnd({ title }: TestCase, { annotations, errors }: TestResult) {
    console.log(title)
    const rows = annotations
      .filter(({ type }) => type === 'row')
      .map(({ description }) => JSON.parse(description!) as Row)
    for (const { label, values, limit } of rows) {
      const sorted = values.toSorted((a, b) => a - b)
      const median = sorted[Math.floor(sorted.length / 2)]!
      printRow(label, ...[sorted[0]!, median, sorted.at(-1)!].map(format), limit)
    }
    if (rows.length) return
    this.hasFailedTest = true
    console.log(`  could not be measured: ${errors[0]?.message ?? 'no error message'}`)
  }

  async onEnd() {
    return { status: this.hasFailedTest ? ('failed' as const) : ('passed' as const) }
  }
}
