import type { Component } from 'vue'

/**
 * Every block that an operator can put on a page: a file in `blocks/`, called like the block. Each takes its settings as
 * `dataConfig`, and on a store's own page the store as `merId`.
 */
const files = import.meta.glob<Component>('./blocks/*.vue', { eager: true, import: 'default' })

const blocks = new Map(Object.entries(files).map(([file, block]) => [file.slice('./blocks/'.length, -'.vue'.length), block]))

export const findBlock = (name: string) => blocks.get(name)
