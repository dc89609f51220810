import type { UserInfo } from '@/session/store'

/**
 * Whether the user is a member of the mall, with lower prices there. The membership for the order hall is a different
 * one: see `center.ts`.
 */
export const isVip = ({ is_svip }: UserInfo) => Number(is_svip) > 0
