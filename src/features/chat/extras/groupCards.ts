import { defineExtra } from '../extra'
import GroupCardsPanel from '../groupCards/GroupCardsPanel.vue'
import { provideGroupCards } from '../groupCards/useGroupCards'

/** The panel above the messages with all cards of the group. */
export default defineExtra({
  in: ['group'],
  order: 30,
  views: { aboveList: GroupCardsPanel },
  setup: ({ room }) => {
    provideGroupCards(room)
  },
})
