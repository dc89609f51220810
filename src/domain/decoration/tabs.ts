/** A tab of a decorated page: the first one has the blocks, the others a category each. */
export interface Tab {
  index: number
  title: string
  /** The category. */
  pid: string
}
