import { defineExtra } from '../extra'
import QuickReplies from '../quickReplies/QuickReplies.vue'

/** The buttons above the composer that send a prepared text (快捷语) or an inquiry. */
export default defineExtra({ in: ['private'], order: 20, views: { aboveComposer: QuickReplies } })
