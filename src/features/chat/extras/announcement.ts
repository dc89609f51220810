import { defineExtra } from '../extra'
import NoticeBanner from '../notice/NoticeBanner.vue'
import { provideNotice } from '../notice/useNotice'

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
  views: { aboveList: NoticeBanner },
  setup: ({ room, offer }) => offer({ reopenAnnouncement: provideNotice(room).bringBack }),
})
