import {
  bindEnterpriseMemberApi,
  getEnterpriseMembersApi,
  getMembershipCenterApi,
  searchEnterpriseUserApi,
} from '@/api/membership'
import { MembershipClientError } from '@/domain/membership/membershipError'
import { useLoad } from '@/screen/useLoad'
import { createEnterpriseSeatService } from './seats'
import type { Seats } from './seats'

export const seatService = createEnterpriseSeatService({
  getCenter: getMembershipCenterApi,
  getMembers: getEnterpriseMembersApi,
  search: searchEnterpriseUserApi,
  bind: bindEnterpriseMemberApi,
})

/** The seats of the user's enterprise membership, or `none` without one. */
export const useSeats = () =>
  useLoad<Seats | 'none'>(
    async () => {
      try {
        return { data: await seatService.load() }
      } catch (error) {
        if (error instanceof MembershipClientError && error.code === 'ENTERPRISE_MEMBERSHIP_REQUIRED')
          return { data: 'none' }
        throw error
      }
    },
    { onReturn: 'always' },
  )
