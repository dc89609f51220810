import { Cache, USER_INFO } from './cache'
import { useAppStore } from './store'

/** What the phone keeps for whoever is signed in: their record, what they haven't sent yet, their names for groups. Who keeps more adds its key. */
const personalEntries = [USER_INFO, 'userInfo', 'imageArr', 'video_link', 'chat_unsent', 'group_remark_update_cache']

/** For somebody who signs out for good or makes room for another account: nothing of theirs stays behind. */
export function forgetPerson() {
  const store = useAppStore()
  for (const key of personalEntries) Cache.clear(key)
  store.UPDATE_USERINFO({})
  store.CLEAR_UNREAD_COUNT()
  store.UPDATE_NOTICE_COUNT_DATA(null)
}
