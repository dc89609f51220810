import { expect, test } from 'vitest'
import { buildFileName } from './saveDocuments'

test.each([
  ['验收清单', 'https://files.test/a.b/9.f.pdf?x=1.2', '验收清单.pdf'],
  ['../..\\合同\n2026', 'https://files.test/9.docx', '.. .. 合同 2026.docx'],
  ['/', 'https://files.test/9', '文档'],
])('saves %j from %s as %s', (title, url, name) => expect(buildFileName(title, url)).toBe(name))
