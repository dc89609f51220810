import { defineExtra } from '../extra'
import VideoPlayer from '../components/VideoPlayer.vue'

export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: VideoPlayer } })
