/*
 * Turns a short list of join requests into application records, numbered from 1 in the order of
 * the list.
 */
import type { World } from '..'
import type { Application } from '../groups'
import { FIRST_GENERATED_UID } from './people'

/** Requests to join 显卡维修与回收互助 and 液冷与机房运维圈, oldest first. */
const joinRequests: [group_id: number, crowdIndex: number, status: Application['status'], answer?: string][] = [
  [9, 4, 1, '出 4090 涡轮卡，每周有货'],
  [9, 11, 2],
  [9, 14, 1],
  [24, 21, 0, '自建机房，想了解液冷改造'],
  [9, 27, 0],
  [9, 31, 0, '周岩介绍来的，做显卡拆机，杭州有仓，可当天自提'],
]

/**
 * `crowdIndex` counts from the first generated user, so 0 would be that user. A missing answer
 * becomes an empty text.
 */
export const seedApplications = (_world: World): Application[] => joinRequests.map(([group_id, crowdIndex, status, answer = ''], index) =>
  ({ apply_id: index + 1, group_id, uid: FIRST_GENERATED_UID + crowdIndex, answer, status }))
