import { expect, test } from 'vitest'
import { routes } from './routes'

const files = Object.keys(import.meta.glob('./features/*/pages/*.vue')).map(path => path.replace(/^\.\/features\/(.+)\/pages\/(.+)\.vue$/, '$1/$2'))

test('every address has its screen, and every screen an address', () => {
  expect([...new Set(Object.values(routes).map(({ file }) => file))].sort()).toEqual(files.sort())
})
