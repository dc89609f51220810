import MessageAnnouncer from '../announcements/MessageAnnouncer.vue'
import { defineExtra } from '../extra'

/** Reads new messages to users of a screen reader. */
export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: MessageAnnouncer } })
