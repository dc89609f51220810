import { defineExtra } from '../extra'
import MentionPlace from '../mentions/MentionPlace.vue'
import { provideRoster } from '../mentions/useRoster'

export default defineExtra({ in: ['group'], views: { overPage: MentionPlace }, setup: ({ room }) => { provideRoster(room) } })
