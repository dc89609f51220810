import { clearPersonalStore } from './personalStore'
import { useAppStore } from './store'

/** For somebody who signs out for good or deletes the account: nothing of theirs stays on the phone. */
export function forgetPerson() {
  const store = useAppStore()
  store.LOGOUT()
  clearPersonalStore()
  store.UPDATE_USERINFO({})
}
