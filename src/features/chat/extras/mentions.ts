import { defineExtra } from '../extra'
import MentionPicker from '../mentions/MentionPicker.vue'
import { provideRoster } from '../mentions/useRoster'

export default defineExtra({ in: ['group'], views: { overPage: MentionPicker }, setup: ({ room }) => { provideRoster(room) } })
