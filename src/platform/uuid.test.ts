import { expect, test } from 'vitest'
import { createUuid } from './uuid'

test('a UUID has version 4 and needs 16 random bytes', () => {
  expect(createUuid(() => new Uint8Array(16))).toBe('00000000-0000-4000-8000-000000000000')
  expect(createUuid(() => new Uint8Array(16).fill(255))).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff')
  expect(createUuid()).not.toBe(createUuid())
  expect(() => createUuid(() => new Uint8Array(15))).toThrow('UUID generation requires 16 random bytes')
})
