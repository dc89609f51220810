import { expect, test } from 'vitest'
import { createAvatarTiles, createPosterLayout, createQrGrid } from './layout'
import { splitTextLinesWithEllipsis } from './lines'

// Positions and sizes are in pixels, two per design unit. `moduleCount` is the number of modules along a side of the QR
// code.
test('lays out a poster with only a name', () => {
  expect(createPosterLayout({ groupName: '算力群', moduleCount: 33 })).toMatchObject({
    width: 1500,
    height: 1818,
    card: { x: 120, y: 96, width: 1260, height: 1626, radius: 40 },
    avatar: { x: 622, y: 192, size: 256 },
    name: { firstBaseline: 572, fontSize: 68 },
    meta: { baseline: 668, fontSize: 50 },
    tags: undefined,
    intro: undefined,
    code: { x: 340, y: 732, grid: { moduleSize: 20, size: 820 } },
    tip: { baseline: 1638 },
  })
})

test('lays out a poster with tags and an introduction', () => {
  const poster = createPosterLayout({
    groupName: '华东算力现货',
    groupTags: ['GPU', '企业级硬盘'],
    groupIntro: '整机显卡内存当日现货互通有无'.repeat(6),
    moduleCount: 41,
  })
  expect(poster).toMatchObject({
    width: 1500,
    height: 2371,
    tags: {
      chips: [
        { x: 507, y: 716, width: 171, height: 96 },
        { x: 702, y: 716, width: 292 },
      ],
    },
    intro: { y: 856, height: 352 },
    code: { x: 334, y: 1272, grid: { moduleSize: 17, border: 68, size: 833 } },
    tip: { baseline: 2191 },
  })
  expect(poster.intro?.text.lines).toHaveLength(3)
  expect(poster.intro?.text.lines[2]).toMatch(/…$/)
})

// The arguments are the width, the maximum number of lines and the font size: five Chinese characters fit into a line.
test('no line begins with a punctuation mark, and a blank text has no lines', () => {
  expect(splitTextLinesWithEllipsis('现货 \n 现货。现货', 120, 3, 24)).toEqual(['现货 现货。', '现货'])
  expect(splitTextLinesWithEllipsis('现货现货现。', 120, 1, 24)).toEqual(['现货现货现。'])
  expect(splitTextLinesWithEllipsis(' \n ', 120, 3, 24)).toEqual([])
})

test("throws if the QR code doesn't fit", () => {
  expect(() => createQrGrid(41, 40)).toThrow() // 41 modules in 40 pixels
})

test.each([
  [0, []],
  [1, [{ x: 0, y: 0, size: 256 }]],
  [
    2,
    [
      { x: 0, y: 66, size: 124 },
      { x: 132, y: 66, size: 124 },
    ],
  ],
  [4, [16, 16, 132, 132].map((y, index) => ({ x: index % 2 ? 132 : 16, y, size: 108 }))],
  [12, [16, 93, 170].flatMap(y => [16, 93, 170].map(x => ({ x, y, size: 69 })))],
])('lays out %i avatars in a square', (count, tiles) => {
  expect(createAvatarTiles({ count, size: 256, gap: 8, margin: 16 })).toEqual(tiles)
})
