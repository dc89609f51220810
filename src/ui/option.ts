/** One of several things to choose from. */
export interface Option<Value = string | number> {
  value: Value
  label: string
  /** How many there are; `TabStrip` says it behind the label. */
  count?: number
}

/** For choices that are named as they are stored. */
export const toOptions = <Value extends string | number>(values: readonly Value[]): Option<Value>[] =>
  values.map(value => ({ value, label: String(value) }))
