import ContactCard from '../contact/ContactCard.vue'
import { provideContact } from '../contact/useContact'
import { defineExtra } from '../extra'

/** Whom one talks with: what they are known for, and how far they can be trusted. */
export default defineExtra({ in: ['private'], order: 10, views: { aboveList: ContactCard }, setup: ({ room }) => { provideContact(room) } })
