/** One of several things to choose from. */
export interface Option<Value = string | number> {
  value: Value
  label: string
}
