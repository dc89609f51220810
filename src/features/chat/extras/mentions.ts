import { defineExtra } from '../extra'
import MentionPicker from '../mentions/MentionPicker.vue'
import { provideRoster } from '../mentions/useRoster'

/** The list of members that opens after an @. */
export default defineExtra({
  in: ['group'],
  views: { overPage: MentionPicker },
  setup: ({ room }) => {
    provideRoster(room)
  },
})
