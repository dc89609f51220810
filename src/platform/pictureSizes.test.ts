import { expect, test } from 'vitest'
import { sizesOf } from './pictureSizes'

test('only pictures in the object storage have a srcset', () => {
  const sizes = (address: string) => sizesOf(address, ['pictures.example.com'])
  expect(sizes('https://pictures.example.com/a.jpg')).toContain('https://pictures.example.com/a.jpg?x-oss-process=image/resize,w_360 360w, ')
  for (const other of ['/art/a.svg', 'https://pictures.example.com.evil.net/a.jpg', 'https://pictures.example.com/a.mp4?vframe/jpg/offset/1', 'data:image/png;base64,AA']) {
    expect(sizes(other)).toBeUndefined()
  }
})
