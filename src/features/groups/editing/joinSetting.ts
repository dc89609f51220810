import { personal } from '@/session/personalStore'

/** How others get into a group, as its owner chooses it. The choice has a page of its own. */
export const joinSettings = [
  { value: 0, label: '无条件，直接进群', short: '无条件' },
  { value: 1, label: '需审核', short: '需审核' },
] as const

export type JoinSetting = 0 | 1

/** For the form below, which takes it when it is back in sight: after a reload it isn't there before. */
export const chosenJoinSetting = personal('group_join_setting_chosen')
