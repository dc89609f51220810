import { expect, test } from 'vitest'
import { stripVideoLocation } from './stripVideoLocation'

/** An MP4 box with its length and name. */
const box = (name: string, content: string) => {
  const length = Buffer.alloc(4)
  length.writeUInt32BE(8 + content.length)
  return length.toString('latin1') + name + content
}
const read = async (video: File) => Buffer.from(await video.arrayBuffer()).toString('latin1')

test.each([
  ['a phone with Android', box('udta', box('\xA9xyz', '\x00\x12\x15\xC7+31.2304+121.4737/'))],
  ['an iPhone', box('meta', box('ilst', '+31.2304+121.4737+010.123/'))],
  ['an older phone', box('udta', box('loci', '\x00\x00\x00\x00\x15\xC7Shanghai\x00\x1F\x3A'))],
])('removes the location from a video of %s, and keeps everything else in place', async (_, locationBox) => {
  const [before, after] = [box('ftyp', 'mp42') + box('mdat', 'x'.repeat(40)), box('free', '')]
  const video = new File(
    [Buffer.from(before + box('moov', box('mvhd', 'length') + locationBox) + after, 'latin1')],
    'a.mp4',
    { type: 'video/mp4' },
  )
  const cleaned = await stripVideoLocation(video)
  const text = await read(cleaned)
  expect({ name: cleaned.name, type: cleaned.type, length: text.length }).toEqual({
    name: 'a.mp4',
    type: 'video/mp4',
    length: video.size,
  })
  // "length" is the content of `mvhd`, which has no location.
  expect(text.startsWith(before) && text.includes('length') && text.endsWith(after)).toBe(true)
  expect(text).not.toMatch(/31\.2304|Shanghai/)
})

test('returns a file without a location unchanged', async () => {
  for (const content of [box('ftyp', 'mp42') + box('moov', box('mvhd', '')), '\x1A\x45\xDF\xA3 a WebM video', '']) {
    const video = new File([Buffer.from(content, 'latin1')], 'a')
    expect(await stripVideoLocation(video)).toBe(video)
  }
})
