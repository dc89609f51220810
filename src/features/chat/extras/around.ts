import MessagesAround from '../around/MessagesAround.vue'
import { defineExtra } from '../extra'

/** Who comes from a search gets to see the message that they have found. */
export default defineExtra({ in: ['group'], views: { overPage: MessagesAround } })
