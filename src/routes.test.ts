import { expect, test } from 'vitest'
import type { Route } from '@/platform/pages'
import { routes } from './routes'

const files = Object.keys(import.meta.glob('./features/*/pages/*.vue')).map(path => path.replace(/^\.\/features\/(.+)\/pages\/(.+)\.vue$/, '$1/$2'))

test('every address has its screen, and every screen an address', () => {
  expect([...new Set(Object.values(routes).map(({ file }) => file))].sort()).toEqual(files.sort())
})

test('pages to preload exist, and titles come from allowed names in the query', () => {
  const all: [string, Route][] = Object.entries(routes)
  expect(all.flatMap(([, { preload = [] }]) => preload).filter(path => !Object.hasOwn(routes, path))).toEqual([])
  expect(all.filter(([, { titleQuery = [], query = [] }]) => titleQuery.some(name => !query.includes(name)))).toEqual([])
})
