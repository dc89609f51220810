/** An option of `Chips`, `TabStrip`, pickers and similar views. */
export interface Option<Value = string | number> {
  value: Value
  label: string
  /** The number of entries. `TabStrip` shows it behind the label. */
  count?: number
}

/** For options whose label is their value. */
export const toOptions = <Value extends string | number>(values: readonly Value[]): Option<Value>[] =>
  values.map(value => ({ value, label: String(value) }))
