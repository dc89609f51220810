import PublishBar from '../cards/PublishBar.vue'
import { defineExtra } from '../extra'

export default defineExtra({ in: ['group'], order: 20, views: { aboveComposer: PublishBar } })
