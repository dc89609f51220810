import { ref } from 'vue'
import { optimisticToggle } from '@/screen/optimisticToggle'

interface Options {
  /** Name of the records, such as `address`. */
  name: string
  /** Must do no harm when it is sent twice. */
  send: (id: number, isDefault: 0 | 1) => Promise<unknown>
  reload: () => Promise<unknown>
}

/** The user's choice of a default record among several, such as addresses. It shows at once, and the last tap wins. */
export function useDefaultRecord({ name, send, reload }: Options) {
  /** Id of the new default record until the server's list shows it; 0 if there will be none. */
  const pendingId = ref<number>()

  async function setDefault(id: number, isDefault: boolean) {
    const defaultId = isDefault ? id : 0
    await optimisticToggle(`default ${name}`, {
      apply: () => {
        pendingId.value = defaultId
      },
      rollback: () => {
        pendingId.value = undefined
      },
      send: () => send(id, isDefault ? 1 : 0),
    })
    if (pendingId.value !== undefined && pendingId.value !== defaultId) return // another record was chosen meanwhile
    await reload()
    if (pendingId.value === defaultId) pendingId.value = undefined
  }

  return {
    isDefault: (id: number, isDefault: unknown) =>
      pendingId.value === undefined ? Boolean(isDefault) : pendingId.value === id,
    setDefault,
  }
}
