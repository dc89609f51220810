import { defineExtra } from '../extra'
import GroupInvitation from '../sharing/GroupInvitation.vue'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    /** Opens the sheet that invites others into the group. */
    shareGroup: () => void
    /**
     * Reloads the group's record. A group that was opened by its public number has no id until then. `GroupRoom`
     * provides it.
     */
    refreshGroup: () => Promise<void>
  }
}

export default defineExtra({ in: ['group'], views: { overPage: GroupInvitation } })
