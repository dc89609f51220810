import { defineExtra } from '../extra'
import VideoPlayer from '../components/VideoPlayer.vue'

/** Plays the videos in messages. */
export default defineExtra({ in: ['group', 'private', 'service', 'customer'], views: { overPage: VideoPlayer } })
