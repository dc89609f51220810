import { expect, test, vi } from 'vitest'
import { loadPendingFile, keepPendingFile } from './pendingFiles'

test("a database that never opens doesn't block reading and keeping files", async () => {
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  const previousFile = loadPendingFile('file of the last run')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await previousFile).toBeUndefined()

  const photograph = new File(['…'], 'photograph.jpg')
  expect(await loadPendingFile(keepPendingFile(photograph))).toBe(photograph)
  vi.useRealTimers()
})
