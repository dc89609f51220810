import { useAppStore } from './store'
import { clearPersonalStore } from './userStorage'

/** Removes all of the user's data from the phone, after signing out for good or deleting the account. */
export function clearUserData() {
  const store = useAppStore()
  store.LOGOUT()
  clearPersonalStore()
  store.UPDATE_USERINFO({})
}
