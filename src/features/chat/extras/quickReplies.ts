import { defineExtra } from '../extra'
import QuickReplies from '../quickReplies/QuickReplies.vue'

export default defineExtra({ in: ['private'], order: 20, views: { aboveComposer: QuickReplies } })
