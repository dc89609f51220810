import type { WheelData } from './pickerOptions'

/** The last month of a year, or the last day of a month. */
const getLastMonthOrDay = (year: string, month?: string) =>
  month ? String(new Date(Number(year), Number(month), 0).getDate()) : '12'

/**
 * The wheels for year, month and day between two dates like 2026-06-17. A day that the month doesn't have becomes its
 * last one.
 */
export function createDateWheels(selected: readonly string[], minDate: string, maxDate: string): WheelData<string>[] {
  /** The year for the wheel of months, then the year and month for the wheel of days. */
  const chosenParts: string[] = []
  return [...'年月日'].map((unit, index) => {
    const chosenDate = chosenParts.join('-') // empty for the wheel of years, to which both limits apply
    const min = minDate.startsWith(chosenDate) ? minDate.split('-')[index]! : '01'
    const max = maxDate.startsWith(chosenDate)
      ? maxDate.split('-')[index]!
      : getLastMonthOrDay(chosenParts[0]!, chosenParts[1])
    // The middle one is within the limits.
    const [, chosen] = [min, selected[index] ?? min, max].sort() as [string, string, string]
    chosenParts.push(chosen)
    const options = Array.from({ length: Number(max) - Number(min) + 1 }, (_, step) => {
      const value = String(Number(min) + step).padStart(2, '0')
      return { value, label: value + unit }
    })
    return { name: unit, options, chosen }
  })
}
