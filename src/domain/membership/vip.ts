import type { UserInfo } from '@/session/store'

/** Whether somebody is a member of the mall, who pays less there. The membership that opens the order hall is another one: `center.ts`. */
export const isVip = ({ is_svip }: UserInfo) => Number(is_svip) > 0
