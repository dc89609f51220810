/** A tab of a decorated page. The first tab shows the blocks, each other tab a category. */
export interface Tab {
  index: number
  title: string
  /** Id of the category. */
  pid: string
}
