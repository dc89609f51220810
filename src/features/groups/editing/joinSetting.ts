import { userStorage } from '@/session/userStorage'

/** Who may join a group. The owner chooses it on a page of its own. */
export const joinSettings = [
  { value: 0, label: '无条件，直接进群', short: '无条件' },
  { value: 1, label: '需审核', short: '需审核' },
] as const

export type JoinSetting = 0 | 1

/**
 * Passes the choice to the form on the page below. Stored on the phone, because after a reload that page is created
 * later.
 */
export const chosenJoinSetting = userStorage('group_join_setting_chosen')
