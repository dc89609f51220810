import { useAppStore } from './store'
import { clearStoredData } from './userStorage'

/** Removes all of the user's data from the phone, after signing out for good or deleting the account. */
export function clearUserData() {
  const store = useAppStore()
  store.LOGOUT()
  clearStoredData()
  store.UPDATE_USERINFO({}) // `LOGOUT` keeps the user's record
}
