import type { WheelOf } from './pickerOptions'

/** The last month of a year, or the last day of a month. */
const lastIn = (year: string, month?: string) => month ? String(new Date(Number(year), Number(month), 0).getDate()) : '12'

/** The wheels for year, month and day between two dates like 2026-06-17. A day that the month doesn't have becomes its last one. */
export function dayWheels(wanted: readonly string[], first: string, last: string): WheelOf<string>[] {
  const found: string[] = []
  return [...'年月日'].map((unit, place) => {
    const [isFirst, isLast] = [first, last].map(edge => edge.startsWith(found.join('-')))
    const least = isFirst ? first.split('-')[place]! : '01'
    const most = isLast ? last.split('-')[place]! : lastIn(found[0]!, found[1])
    const chosen = [least, wanted[place] ?? least, most].sort()[1]!
    found.push(chosen)
    const options = Array.from({ length: Number(most) - Number(least) + 1 }, (_, step) => {
      const value = String(Number(least) + step).padStart(2, '0')
      return { value, label: value + unit }
    })
    return { name: unit, options, chosen }
  })
}
