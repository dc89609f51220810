import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { kinds } from './domain/cards/kinds'
import { routes } from './routes'

/** Names that must match others where no compiler checks it. */
const read = (folder: string) => readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter(file => /(?<!\.test)\.(css|vue|ts)$/.test(file))
  .map(file => readFileSync(`${folder}/${file}`, 'utf8').replace(/\/\*[\s*].*?\*\//gs, ''))
const namesIn = (text: string, names: RegExp) => [...new Set(Array.from(text.matchAll(names), ([name]) => name))]
const missing = (names: string[], known: string[]) => names.filter(name => !known.includes(name))

const files = read('src')
const app = files.join('\n')
const given = namesIn(app, /(?<=[\s;{'])--[\w-]+(?='?:|',)/g)
const asked = namesIn(app, /(?<=var\(|getPropertyValue\(')--[\w-]+(?![\w$-])/g)

test('what a style asks for is there, and no token is left over', () => {
  const tokens = namesIn(readFileSync('src/ui/tokens.css', 'utf8'), /--[\w-]+(?=:)/g)
  expect({ unknown: missing(asked, given), unused: missing(tokens, asked) }).toEqual({ unknown: [], unused: [] })
})

test('a kind of card has the colours of its tint, and so has its tag', () => {
  const tints = Object.values(kinds).flatMap(({ tint }) => tint ?? [])
  const tag = readFileSync('src/ui/Tag.vue', 'utf8')
  expect(missing(tints.flatMap(tint => [`--kind-${tint}`, `--kind-${tint}-soft`]), given)).toEqual([])
  expect(tints.filter(tint => !tag.includes(`.ui-${tint} {`))).toEqual([])
})

test('a style that reaches into a shared view finds it', () => {
  const styles = /<style.*?<\/style>/gs
  const worn = files.flatMap(text => namesIn(text.includes('`ui-${') ? text : text.replace(styles, ''), /\bui-[\w-]+/g))
  expect(missing(namesIn(app, /(?<=\.)ui-[\w-]+/g), worn)).toEqual([])
})

test('an address in the app or in its server\'s data leads somewhere', () => {
  expect(missing(namesIn([app, ...read('server')].join('\n'), /(?<=['"`])\/pages\/[\w/-]*\w(?=['"`?])/g), Object.keys(routes))).toEqual([])
})
