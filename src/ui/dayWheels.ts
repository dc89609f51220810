import type { WheelOf } from './pickerOptions'

/** The last month of a year, or the last day of a month. */
const lastOf = (year: string, month?: string) => month ? String(new Date(Number(year), Number(month), 0).getDate()) : '12'

/** The wheels for year, month and day between two dates like 2026-06-17. A day that the month doesn't have becomes its last one. */
export function dayWheels(selected: readonly string[], first: string, last: string): WheelOf<string>[] {
  const chosenParts: string[] = []
  return [...'年月日'].map((unit, index) => {
    const [isFirst, isLast] = [first, last].map(edge => edge.startsWith(chosenParts.join('-')))
    const min = isFirst ? first.split('-')[index]! : '01'
    const max = isLast ? last.split('-')[index]! : lastOf(chosenParts[0]!, chosenParts[1])
    const chosen = [min, selected[index] ?? min, max].sort()[1]!
    chosenParts.push(chosen)
    const options = Array.from({ length: Number(max) - Number(min) + 1 }, (_, step) => {
      const value = String(Number(min) + step).padStart(2, '0')
      return { value, label: value + unit }
    })
    return { name: unit, options, chosen }
  })
}
