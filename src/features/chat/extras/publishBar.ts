import PublishBar from '../cards/PublishBar.vue'
import { defineExtra } from '../extra'

/** The buttons that publish a card in the group. */
export default defineExtra({ in: ['group'], order: 20, views: { aboveComposer: PublishBar } })
