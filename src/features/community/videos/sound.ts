import { ref, watch } from 'vue'
import { storage } from '@/platform/storage'

const MUTED_KEY = 'films_muted'

/** Whether videos are muted. Stored on the phone. */
export const muted = ref(storage.get(MUTED_KEY) === true)
watch(muted, isMuted => storage.set(MUTED_KEY, isMuted))
