import { onScopeDispose } from 'vue'
import { PICTURE, VIDEO } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { learnShape, rememberShape, shapeOf } from '@/domain/messages/pictureShapes'
import { showModal, toast } from '@/platform/feedback'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { getErrorMessage } from '@/session/errors'
import { uploadImage, uploadVideo } from '@/session/upload'
import { loadBodies } from './bodies'
import type { Sending } from './useSending'

/** In MB. */
const LARGEST_VIDEO = 200

interface Upload {
  file: File
  draft: Draft
  /** Width by height. */
  shape: number
}

/** Chosen pictures and videos show at once. They are uploaded one after the other, and sent in the order they were chosen in. */
export function useUploads({ mayWrite, show, sendShown, mark }: Sending, takeAnswered: () => Draft['answered']) {
  const previews: string[] = []
  onScopeDispose(() => previews.forEach(preview => URL.revokeObjectURL(preview)))
  /** What the server has no copy of yet, by the key of its row. */
  const uploads = new Map<string, Upload>()
  let queue = Promise.resolve()

  async function add(file: File, draft: Draft, preview: string) {
    await loadBodies([{ msn_type: draft.type }]) // it may be the first of its kind here
    const key = show(draft, preview)
    uploads.set(key, { file, draft, shape: shapeOf(preview) })
    enqueue(key)
  }

  function enqueue(key: string) {
    const session = getAuthSessionSnapshot()
    const isOfAnother = () => ![session.uid, ''].includes(getAuthSessionSnapshot().uid)
    queue = queue.then(async () => {
      const { file, draft } = uploads.get(key)!
      if (isOfAnother()) return // who signs in now uploads none of them
      try {
        const content = await (draft.type === PICTURE ? uploadImage(file) : uploadVideo(file))
        if (!isSameAuthSession(session, getAuthSessionSnapshot())) return // nobody sends in another's name
        uploads.delete(key)
        sendShown(key, { ...draft, content })
      } catch (error) {
        if (isOfAnother()) return // nor keeps it for them
        mark(key, true)
        toast(getErrorMessage(error, draft.type === PICTURE ? '图片上传失败' : '视频上传失败，请重试'))
      }
    })
  }

  /** Goes on with what a login that has ended couldn't bring to the server. Answers how it shows now. */
  function takeOver(key: string, upload: Upload) {
    const address = preview(upload.file)
    rememberShape(address, upload.shape, 1)
    uploads.set(key, upload)
    return address
  }

  const preview = (file: File) => {
    previews.push(URL.createObjectURL(file))
    return previews.at(-1)!
  }

  const pickPictures = useTask(async () => {
    if (!mayWrite()) return
    for (const file of await chooseImages()) {
      const address = preview(file)
      await learnShape(address) // so that its row has the right height from the beginning
      await add(file, { type: PICTURE, content: '', answered: takeAnswered() }, address)
    }
  })

  const pickVideo = useTask(async () => {
    const file = mayWrite() ? await chooseVideo() : undefined
    if (!file) return
    if (Math.ceil(file.size / 1024) < LARGEST_VIDEO * 1024) await add(file, { type: VIDEO, content: '' }, preview(file))
    else void showModal({ title: '提示', content: `视频超出限制${LARGEST_VIDEO}MB`, showCancel: false })
  })

  function retry(key: string) {
    mark(key, false)
    enqueue(key)
  }

  return { pickPictures: pickPictures.run, pickVideo: pickVideo.run, retry, takeOver, waiting: uploads as ReadonlyMap<string, Upload> }
}
