import type { Option } from './option'

/** A choice that leads to further choices. */
interface Branch<Value = string | number> extends Option<Value> {
  children?: readonly Branch<Value>[]
}

/** One list, a tree with a level for each wheel, or one list for each wheel. */
export type PickerOptions<Value = string | number> = readonly Branch<Value>[] | readonly (readonly Option<Value>[])[]

const isLists = <Value>(options: PickerOptions<Value>): options is readonly (readonly Option<Value>[])[] => Array.isArray(options[0])

/** Whether the answer is one value a wheel. */
export const hasSeveralWheels = (options: PickerOptions) => isLists(options) || options.some(option => option.children)

/** What the chosen values are called; fewer when some aren't there any more. */
export function namesOf<Value>(options: PickerOptions<Value>, chosen: readonly Value[]) {
  let branches: readonly Branch<Value>[] | undefined
  return chosen.flatMap((value, place) => {
    const list = isLists(options) ? options[place] : place ? branches : options
    const found = list?.find(option => option.value === value) as Branch<Value> | undefined
    branches = found?.children
    return found ? [found.label] : []
  })
}
