import DemandPanel from '../demand/DemandPanel.vue'
import { provideDemand } from '../demand/useDemand'
import { defineExtra } from '../extra'

/** The panel above the messages with all cards of the group. */
export default defineExtra({ in: ['group'], order: 30, views: { aboveList: DemandPanel }, setup: ({ room }) => { provideDemand(room) } })
