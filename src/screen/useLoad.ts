import { computed, reactive, ref, shallowRef } from 'vue'
import { toast } from '@/platform/feedback'
import { useChanges } from './changes'
import type { Follows } from './changes'
import { OFFLINE, toProblem } from './problem'
import type { Problem } from './problem'
import { useCurrent } from './useCurrent'
import { useReloadOnReturn } from './useReloadOnReturn'

export interface Loaded<Data> {
  /** The newest answer; it stays while a further load runs. */
  readonly data: Data | undefined
  readonly loading: boolean
  /** Set only while there is nothing to show. */
  readonly problem: Problem | undefined
  reload: () => Promise<void>
  /** The same after something has gone well: that the newest answer is missing must not sound as if it hadn't. */
  reloadQuietly: () => Promise<void>
}

/**
 * Loads what a screen shows, at once and again on `reload`. Only the newest answer of the present login counts.
 * When a later load fails, what was there stays and a toast says why.
 */
export function useLoad<Data>(call: () => Promise<{ data: Data }>, { follows }: { follows?: Follows<Data> } = {}): Loaded<Data> {
  const data = shallowRef<Data>()
  const running = ref(0)
  const failure = shallowRef<Problem>()
  const current = useCurrent()
  // What is gone elsewhere stays in sight here: a page doesn't vanish under its reader.
  const changes = useChanges(follows, (change) => { if (data.value !== undefined) data.value = change([data.value])[0] ?? data.value })

  async function load(quietly: boolean) {
    const wanted = current.begin()
    const upToDate = changes.begin()
    running.value += 1
    try {
      const answer = await call()
      if (wanted.isOutdatedByLogin()) return void load(quietly)
      if (!wanted()) return
      if (answer.data == null) throw new Error('') // there would be nothing to show
      data.value = upToDate([answer.data])[0] ?? answer.data
      failure.value = undefined
    } catch (error) {
      // Under a login that is over, visitors' calls fail, too; without it they go well.
      if (wanted.isOutdatedByLogin()) return void load(quietly)
      const problem = await toProblem(error)
      if (problem.kind === 'guest') data.value = undefined
      else if (!wanted()) return
      failure.value = problem
      if (data.value !== undefined && !quietly) toast(problem.text || OFFLINE)
    } finally {
      running.value -= 1
    }
  }

  const reload = () => load(false)
  const loaded = reactive({
    data,
    loading: computed(() => running.value > 0),
    problem: computed(() => data.value === undefined ? failure.value : undefined),
    reload,
    reloadQuietly: () => load(true),
  }) as Loaded<Data>
  useReloadOnReturn(reload, () => loaded.problem)
  void reload()
  return loaded
}
