import { expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { useOutdatedEmptyState } from './useOutdatedEmptyState'

vi.useFakeTimers()

test('an empty list no longer says so once a reload takes longer than a moment, and again after the reply', async () => {
  const isLoading = ref(false)
  const isOutdated = useOutdatedEmptyState(() => isLoading.value)
  const afterLoadingFor = async (duration: number) => {
    isLoading.value = true
    await nextTick()
    vi.advanceTimersByTime(duration)
    const wasOutdated = isOutdated.value
    isLoading.value = false
    await nextTick()
    vi.advanceTimersByTime(1000)
    return [wasOutdated, isOutdated.value]
  }
  expect(await afterLoadingFor(100)).toEqual([false, false])
  expect(await afterLoadingFor(1000)).toEqual([true, false])
})
