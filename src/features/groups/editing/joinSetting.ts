import { userStorage } from '@/session/userStorage'

/** Who may join a group. The owner chooses it on a page of its own. The server's `join_type` is higher by one. */
export const joinSettings = [
  { value: 0, label: '无条件，直接进群', short: '无条件' },
  { value: 1, label: '需审核', short: '需审核' },
] as const

export type JoinSetting = 0 | 1

/**
 * Passes the choice from its page back to the group's form. It is stored on the phone, because after a reload of the
 * app the form doesn't exist until the user returns to it.
 */
export const chosenJoinSetting = userStorage('group_join_setting_chosen')
