import MessagesAround from '../around/MessagesAround.vue'
import { defineExtra } from '../extra'

/** Opens the room at a message that was found by a search. */
export default defineExtra({ in: ['group'], views: { overPage: MessagesAround } })
