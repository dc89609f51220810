import { defineExtra } from '../extra'
import MessageAnnouncer from '../screenReader/MessageAnnouncer.vue'

/** Reads new messages to users of a screen reader. */
export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: MessageAnnouncer } })
