import { onScopeDispose } from 'vue'
import { showModal, toast } from '@/platform/feedback'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { getErrorMessage } from '@/session/errors'
import { uploadImage, uploadVideo } from '@/session/upload'
import { PICTURE, VIDEO } from './timeline/message'

/** In MB. */
const LARGEST_VIDEO = 200

/** What of the room's sending an upload needs. */
interface Sending {
  mayWrite: () => boolean
  show: (type: number, content: string, preview: string) => string
  sendShown: (key: string, type: number, content: string) => void
  mark: (key: string, undelivered: boolean) => void
}

/** Chosen pictures and videos show at once. They are uploaded one after the other, and sent in the order they were chosen in. */
export function useUploads({ mayWrite, show, sendShown, mark }: Sending) {
  const previews: string[] = []
  onScopeDispose(() => previews.forEach(preview => URL.revokeObjectURL(preview)))
  /** Files of which the server has no copy yet, by the key of their row. */
  const files = new Map<string, File>()
  let queue = Promise.resolve()

  function add(type: number, file: File) {
    const preview = URL.createObjectURL(file)
    previews.push(preview)
    const key = show(type, '', preview)
    files.set(key, file)
    enqueue(key, type)
  }

  function enqueue(key: string, type: number) {
    const session = getAuthSessionSnapshot()
    queue = queue.then(async () => {
      try {
        const file = files.get(key)!
        const address = await (type === PICTURE ? uploadImage(file) : uploadVideo(file))
        if (!isSameAuthSession(session, getAuthSessionSnapshot())) return // nobody sends in another's name
        files.delete(key)
        sendShown(key, type, address)
      } catch (error) {
        mark(key, true)
        toast(getErrorMessage(error, type === PICTURE ? '图片上传失败' : '视频上传失败，请重试'))
      }
    })
  }

  const pickPictures = useTask(async () => {
    if (!mayWrite()) return
    for (const file of await chooseImages()) add(PICTURE, file)
  })

  const pickVideo = useTask(async () => {
    const file = mayWrite() ? await chooseVideo() : undefined
    if (!file) return
    if (Math.ceil(file.size / 1024) < LARGEST_VIDEO * 1024) add(VIDEO, file)
    else void showModal({ title: '提示', content: `视频超出限制${LARGEST_VIDEO}MB`, showCancel: false })
  })

  function retry(key: string, type: number) {
    mark(key, false)
    enqueue(key, type)
  }

  return { pickPictures: pickPictures.run, pickVideo: pickVideo.run, retry }
}
