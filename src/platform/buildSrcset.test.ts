import { expect, test } from 'vitest'
import { buildSrcset } from './buildSrcset'

test('only pictures in the object storage have a srcset', () => {
  const sizes = (address: string) => buildSrcset(address, ['pictures.example.com'])
  expect(sizes('https://pictures.example.com/a.jpg')).toContain('https://pictures.example.com/a.jpg?x-oss-process=image/resize,w_360 360w, ')
  for (const other of ['/art/a.svg', 'https://pictures.example.com.evil.net/a.jpg', 'https://pictures.example.com/a.mp4?vframe/jpg/offset/1', 'data:image/png;base64,AA']) {
    expect(sizes(other)).toBeUndefined()
  }
})
