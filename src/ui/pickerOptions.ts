import type { Option } from './option'

/** An option that leads to further ones. */
interface Branch<Value = string | number> extends Option<Value> {
  children?: readonly Branch<Value>[]
}

/** One list, a tree with a wheel for each level, or one list for each wheel. */
export type PickerOptions<Value = string | number> = readonly Branch<Value>[] | readonly (readonly Option<Value>[])[]

export interface WheelOf<Value> {
  /** The label of the wheel, if there are several. */
  name?: string
  options: readonly Option<Value>[]
  chosen: Value
}

const isLists = <Value>(options: PickerOptions<Value>): options is readonly (readonly Option<Value>[])[] => Array.isArray(options[0])

/** Whether the value is a list with one value for each wheel. */
export const hasSeveralWheels = (options: PickerOptions) => isLists(options) || options.some(option => option.children)

/** The labels of the chosen values. Values that no longer exist are left out. */
export function namesOf<Value>(options: PickerOptions<Value>, chosen: readonly Value[]) {
  let list: readonly Branch<Value>[] | undefined = isLists(options) ? options[0] : options
  return chosen.flatMap((value, index) => {
    const found = list?.find(option => option.value === value)
    list = isLists(options) ? options[index + 1] : found?.children
    return found ? [found.label] : []
  })
}

/** The wheels, each with its wanted value. If that isn't available, the first option is chosen. */
export function wheelsOf<Value>(options: PickerOptions<Value>, wanted: readonly Value[]) {
  const wheels: WheelOf<Value>[] = []
  let list: readonly Branch<Value>[] | undefined = isLists(options) ? options[0] : options
  while (list?.length) {
    const index = wheels.length
    const found: Branch<Value> = list.find(({ value }) => value === wanted[index]) ?? list[0]!
    wheels.push({ options: list, chosen: found.value })
    list = isLists(options) ? options[index + 1] : found.children
  }
  return wheels
}
