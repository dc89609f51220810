import DemandPanel from '../demand/DemandPanel.vue'
import { provideDemand } from '../demand/useDemand'
import { defineExtra } from '../extra'

export default defineExtra({ in: ['group'], order: 30, views: { aboveList: DemandPanel }, setup: ({ room }) => { provideDemand(room) } })
