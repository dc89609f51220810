import { expect, test } from 'vitest'
import { buildSrcset } from './buildSrcset'

test('only pictures in the object storage have a srcset, and only if their URL has no query', () => {
  const getSrcset = (url: string) => buildSrcset(url, ['pictures.example.com'])
  expect(getSrcset('https://pictures.example.com/a.jpg')).toContain(
    'https://pictures.example.com/a.jpg?x-oss-process=image/resize,w_360 360w, ',
  )
  for (const url of [
    '/art/a.svg',
    'https://pictures.example.com.evil.net/a.jpg',
    'https://pictures.example.com/a.mp4?vframe/jpg/offset/1',
    'data:image/png;base64,AA',
  ]) {
    expect(getSrcset(url)).toBeUndefined()
  }
})
