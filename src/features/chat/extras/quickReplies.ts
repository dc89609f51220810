import { defineExtra } from '../extra'
import QuickReplies from '../quickReplies/QuickReplies.vue'

/** What one says again and again, a tap away. */
export default defineExtra({ in: ['private'], order: 20, views: { aboveComposer: QuickReplies } })
