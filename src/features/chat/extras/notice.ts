import { defineExtra } from '../extra'
import NoticeBanner from '../notice/NoticeBanner.vue'
import { provideNotice } from '../notice/useNotice'

declare module '@/domain/messages/roomActions' {
  interface RoomActions {
    /** Shows the group's notice again after it was closed. */
    showNotice: () => void
  }
}

export default defineExtra({
  in: ['group'],
  order: 20,
  views: { aboveList: NoticeBanner },
  setup: ({ room, offer }) => offer({ showNotice: provideNotice(room).bringBack }),
})
