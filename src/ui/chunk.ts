/** Cuts a list into parts of `size` entries. The last one can be shorter. */
export const chunk = <Entry>(list: readonly Entry[], size: number) =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, index) => list.slice(index * size, (index + 1) * size))
