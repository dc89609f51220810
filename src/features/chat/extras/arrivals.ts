import Arrivals from '../arrivals/Arrivals.vue'
import { defineExtra } from '../extra'

export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: Arrivals } })
