import MessageAnnouncer from '../announcements/MessageAnnouncer.vue'
import { defineExtra } from '../extra'

export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: MessageAnnouncer } })
