import type { Option } from './option'

/** An option that leads to further ones. */
interface Branch<Value = string | number> extends Option<Value> {
  children?: readonly Branch<Value>[]
}

/** One list, a tree with a wheel for each level, or one list for each wheel. */
export type PickerOptions<Value = string | number> = readonly Branch<Value>[] | readonly (readonly Option<Value>[])[]

export interface WheelData<Value> {
  /** The label of the wheel, if there are several. */
  name?: string
  options: readonly Option<Value>[]
  chosen: Value
}

const isListOfLists = <Value>(options: PickerOptions<Value>): options is readonly (readonly Option<Value>[])[] =>
  Array.isArray(options[0])

/** Whether the value is a list with one value for each wheel. */
export const hasListValue = (options: PickerOptions) =>
  isListOfLists(options) || options.some(option => option.children)

/** The options of a wheel. In a tree they depend on `parent`, the option that is chosen in the wheel before. */
function getWheelOptions<Value>(
  options: PickerOptions<Value>,
  wheelIndex: number,
  parent?: Branch<Value>,
): readonly Branch<Value>[] {
  if (isListOfLists(options)) return options[wheelIndex] ?? []
  return wheelIndex === 0 ? options : (parent?.children ?? [])
}

/** The labels of the chosen values. Values that no longer exist are left out. */
export function getSelectedLabels<Value>(options: PickerOptions<Value>, chosen: readonly Value[]) {
  let option: Branch<Value> | undefined
  return chosen.flatMap((value, index) => {
    option = getWheelOptions(options, index, option).find(other => other.value === value)
    return option ? [option.label] : []
  })
}

/** The wheels, each with its wanted value. If that isn't available, the first option is chosen. */
export function createWheels<Value>(options: PickerOptions<Value>, wanted: readonly Value[]) {
  const wheels: WheelData<Value>[] = []
  let wheelOptions = getWheelOptions(options, 0)
  while (wheelOptions.length) {
    const index = wheels.length
    const option = wheelOptions.find(({ value }) => value === wanted[index]) ?? wheelOptions[0]!
    wheels.push({ options: wheelOptions, chosen: option.value })
    wheelOptions = getWheelOptions(options, index + 1, option)
  }
  return wheels
}
