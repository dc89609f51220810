import AnnouncementBanner from '../announcement/AnnouncementBanner.vue'
import { provideAnnouncement } from '../announcement/useAnnouncement'
import { defineExtra } from '../extra'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    /** Shows the group's announcement (群公告) again after the user has closed it. */
    reopenAnnouncement: () => void
  }
}

/** The group's announcement above the messages. */
export default defineExtra({
  in: ['group'],
  order: 20,
  views: { aboveList: AnnouncementBanner },
  setup: ({ room, addActions }) => addActions({ reopenAnnouncement: provideAnnouncement(room).reopen }),
})
