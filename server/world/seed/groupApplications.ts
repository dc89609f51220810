/*
 * Expands a short table of join requests into full application records. Group ids and status codes
 * are set here, while applicants are given as offsets from the first generated user.
 */
import type { Application } from '../groups'
import { FIRST_GENERATED_UID } from './people'

const PENDING = 0
const APPROVED = 1
const REFUSED = 2

const REPAIR_GROUP_ID = 9 // 显卡维修与回收互助
const COOLING_GROUP_ID = 24 // 液冷与机房运维圈

/** Oldest first. The applicants are generated users. */
const joinRequests: [group_id: number, userIndex: number, status: Application['status'], answer?: string][] = [
  [REPAIR_GROUP_ID, 4, APPROVED, '出 4090 涡轮卡，每周有货'],
  [REPAIR_GROUP_ID, 11, REFUSED],
  [REPAIR_GROUP_ID, 14, APPROVED],
  [COOLING_GROUP_ID, 21, PENDING, '自建机房，想了解液冷改造'],
  [REPAIR_GROUP_ID, 27, PENDING],
  [REPAIR_GROUP_ID, 31, PENDING, '周岩介绍来的，做显卡拆机，杭州有仓，可当天自提'],
]

/**
 * Ids follow the list order, so the oldest request gets 1. A missing answer becomes an empty
 * string.
 */
export const seedGroupApplications = (): Application[] =>
  joinRequests.map(([group_id, userIndex, status, answer = ''], index) => ({
    apply_id: index + 1,
    group_id,
    uid: FIRST_GENERATED_UID + userIndex,
    answer,
    status,
  }))
