import IconPicture from '~icons/ph/image'
import IconVideo from '~icons/ph/video-camera'
import { defineExtra } from '../extra'

/** The first entries behind the composer's plus button. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  panel: [
    { label: '照片', icon: IconPicture, run: ({ pickPictures }) => pickPictures() },
    { label: '视频', icon: IconVideo, run: ({ pickVideo }) => pickVideo() },
  ],
})
