import { Linter } from 'eslint'
import { expect, test } from 'vitest'
import lateNavigation from '../scripts/lateNavigation.js'

const linter = new Linter()
const countErrors = (code: string) =>
  linter.verify(
    `import { openChat } from '@/domain/messages/openChat'; import { openMap } from '@/platform/openMap'; ${code}`,
    {
      plugins: { local: { rules: { late: lateNavigation as never } } },
      rules: { 'local/late': 'error' },
    },
  ).length

test.each<[string, string, number]>([
  ['before a wait', 'async () => { openPage(a); await load() }', 0],
  ['after a wait', 'async () => { await load(); openPage(a) }', 1],
  ['after a wait and a look at the page', 'async () => { await load(); if (topPage() === page) openPage(a) }', 0],
  [
    'after another wait since that look',
    'async () => { await load(); if (topPage() !== page) return; await save(); openPage(a) }',
    1,
  ],
  ['after a promise', 'load().then(() => navigation.push(a))', 1],
  ['after a wait in another branch', 'async () => { if (a) { await load(); return } openPage(b) }', 0],
  ['in the place of a failed navigation', 'navigation.push(a).catch(() => navigation.switchTab(b))', 0],
  [
    'by functions of the same file',
    'const finish = () => leave(); function leave() { replacePage(a) } async () => { await load(); finish() }',
    1,
  ],
  [
    'by one that looks at the page itself',
    'const openList = () => closePage(() => replacePage(a)); async () => { await load(); openList() }',
    0,
  ],
  ['by imported functions, of which some open no page', 'async () => { await load(); openChat(a); openMap(b) }', 1],
  [
    'a question about the page from before the wait',
    'async () => { await load(); await showModal({ page }); await load(); await showActionSheet([], page) }',
    0,
  ],
  ['a question about any page', 'async () => { await load(); await showModal({ content }) }', 1],
  [
    'after the answer to a question',
    'async () => { const { confirm } = await showModal({ content }); if (confirm) openPage(a) }',
    0,
  ],
])('%s', (_, code, errorCount) => {
  expect(countErrors(code)).toBe(errorCount)
})
