import { watch } from 'vue'
import { useLoad } from '@/screen/useLoad'
import type { Room } from './room'

/**
 * Loads the record of the other user, or of the store, when the room becomes visible. On later returns, loads it again
 * only after a failure. `onReturn: 'always'` loads it each time.
 */
export function usePartnerRecord<Partner>(
  room: Room,
  fetchPartner: () => Promise<{ data: Partner }>,
  { onReturn }: { onReturn?: 'always' } = {},
) {
  const partner = useLoad(fetchPartner, { lazy: true })
  watch(
    () => room.visible,
    visible => {
      if (visible && (onReturn === 'always' || !partner.data)) void partner.reload({ silent: true })
    },
    { immediate: true },
  )
  return partner
}
