import { computed } from 'vue'
import type { Ref } from 'vue'

/** For a sheet that people can't close while something is on its way from it: what comes of that is told there. */
export const staysWhile = (isBusy: () => unknown, open: Ref<boolean>) =>
  computed({ get: () => open.value, set: (now) => { if (!isBusy()) open.value = now } })
