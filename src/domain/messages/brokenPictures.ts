import { shallowReactive } from 'vue'
import { onNetworkChange } from '@/platform/network'

/**
 * URLs of avatars and emoji that failed to load. Rerendered rows don't request them again until the network is back.
 */
export const brokenPictures = shallowReactive(new Set<string>())
onNetworkChange(online => {
  if (online) brokenPictures.clear()
})
