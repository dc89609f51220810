import { expect, test, vi } from 'vitest'
import { readFile, keepPendingFile } from './pendingFiles'

test('a browser that never says whether it keeps files holds nobody up', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  const kept = readFile('of the last run')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await kept).toBeUndefined()

  const photograph = new File(['…'], 'photograph.jpg')
  expect(await readFile(keepPendingFile(photograph))).toBe(photograph)
  vi.useRealTimers()
})
