import ContactCard from '../contact/ContactCard.vue'
import { provideContact } from '../contact/useContact'
import { defineExtra } from '../extra'

/** The other user's profile and reliability above a private chat. */
export default defineExtra({
  in: ['private'],
  order: 10,
  views: { aboveList: ContactCard },
  setup: ({ room }) => {
    provideContact(room)
  },
})
