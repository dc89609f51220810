import type { WheelData } from './pickerOptions'

/**
 * The wheels for year, month and day between two dates like 2026-06-17. A day that the month doesn't have becomes its
 * last one.
 */
export function createDateWheels(selected: readonly string[], minDate: string, maxDate: string): WheelData<string>[] {
  const [wantedYear, wantedMonth, wantedDay] = selected
  const [minYear, minMonth, minDay] = minDate.split('-') as [string, string, string]
  const [maxYear, maxMonth, maxDay] = maxDate.split('-') as [string, string, string]

  const year = createWheel('年', minYear, maxYear, wantedYear)
  const isFirstYear = year.chosen === minYear
  const isLastYear = year.chosen === maxYear

  const month = createWheel('月', isFirstYear ? minMonth : '01', isLastYear ? maxMonth : '12', wantedMonth)
  const isFirstMonth = isFirstYear && month.chosen === minMonth
  const isLastMonth = isLastYear && month.chosen === maxMonth

  const lastDayOfMonth = String(new Date(Number(year.chosen), Number(month.chosen), 0).getDate())
  const day = createWheel('日', isFirstMonth ? minDay : '01', isLastMonth ? maxDay : lastDayOfMonth, wantedDay)
  return [year, month, day]
}

/** The numbers from `min` to `max`, with two digits or more. One of the limits replaces a wanted value beyond it. */
function createWheel(unit: string, min: string, max: string, wanted = min): WheelData<string> {
  const options = Array.from({ length: Number(max) - Number(min) + 1 }, (_, step) => {
    const value = String(Number(min) + step).padStart(2, '0')
    return { value, label: value + unit }
  })
  const valueAboveMin = wanted < min ? min : wanted
  return { name: unit, options, chosen: valueAboveMin > max ? max : valueAboveMin }
}
