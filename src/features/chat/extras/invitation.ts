import { defineExtra } from '../extra'
import GroupInvitation from '../sharing/GroupInvitation.vue'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    shareGroup: () => void
    /** Reloads the group's record. */
    refreshGroup: () => Promise<void>
  }
}

export default defineExtra({ in: ['group'], views: { overPage: GroupInvitation } })
