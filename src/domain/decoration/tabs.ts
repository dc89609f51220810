/**
 * A tab of a page that an operator designed. The first tab shows the page's blocks, each other tab the products of a
 * category.
 */
export interface Tab {
  index: number
  title: string
  /** Id of the category. */
  categoryId: string
}
