import type { Component } from 'vue'

/**
 * All blocks that an operator can place on a page: each file in `blocks/` has the block's name. Props are the settings
 * in `dataConfig` and, on a store page, the store's id in `merId`.
 */
const files = import.meta.glob<Component>('./blocks/*.vue', { eager: true, import: 'default' })

const blocks = new Map(
  Object.entries(files).map(([file, block]) => [file.slice('./blocks/'.length, -'.vue'.length), block]),
)

export const findBlock = (name: string) => blocks.get(name)
