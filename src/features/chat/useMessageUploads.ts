import { onScopeDispose } from 'vue'
import { PICTURE, VIDEO } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { learnShape } from '@/domain/messages/pictureShapes'
import { showModal, toast } from '@/platform/feedback'
import { dropFile, readFile, keepPendingFile } from '@/platform/pendingFiles'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { getErrorMessage } from '@/session/errors'
import { uploadImage, uploadVideo } from '@/session/upload'
import { loadBodies } from './bodies'
import type { Sending } from './useSending'

/** Megabytes. */
const LARGEST_VIDEO = 200

interface Upload {
  /** Name of the stored file. */
  file: string
  draft: Draft
}

/**
 * Chosen pictures and videos show at once. They are uploaded one after the other, and sent in the order in which they
 * were chosen.
 */
export function useMessageUploads({ mayWrite, appendCopy, sendShown, setUndelivered, updateCopy }: Sending, takeAnswered: () => Draft['answered']) {
  const previews: string[] = []
  onScopeDispose(() => previews.forEach(preview => URL.revokeObjectURL(preview)))
  /** Files that aren't uploaded yet, by the key of their row. */
  const uploads = new Map<string, Upload>()
  let queue = Promise.resolve()

  async function add(chosen: File, draft: Draft, preview: string) {
    await loadBodies([{ msn_type: draft.type }]) // the component for this kind may not be loaded yet
    const key = appendCopy(draft, preview)
    uploads.set(key, { file: keepPendingFile(chosen), draft })
    enqueue(key)
  }

  function enqueue(key: string) {
    const session = getAuthSessionSnapshot()
    const isOtherUser = () => ![session.uid, ''].includes(getAuthSessionSnapshot().uid)
    queue = queue.then(async () => {
      const upload = uploads.get(key)
      if (!upload || isOtherUser()) return // uploaded already, or another user has signed in
      const { file, draft } = upload
      try {
        const found = await readFile(file)
        if (!found) throw new Error('原文件已不在手机上，请重新选择')
        const content = await (draft.type === PICTURE ? uploadImage(found) : uploadVideo(found))
        if (!isSameAuthSession(session, getAuthSessionSnapshot())) return // the message would be sent as another user
        uploads.delete(key)
        dropFile(file)
        sendShown(key, { ...draft, content })
      } catch (error) {
        if (isOtherUser()) return // nothing is stored or shown for another user
        setUndelivered(key, true)
        toast(getErrorMessage(error, draft.type === PICTURE ? '图片上传失败' : '视频上传失败，请重试'))
      }
    })
  }

  /**
   * Shows a file that wasn't uploaded before the app was closed or the login ended. It is uploaded when the user taps
   * retry.
   */
  async function restore(key: string, upload: Upload) {
    uploads.set(key, upload)
    const found = await readFile(upload.file)
    if (!found) return
    const address = preview(found)
    if (upload.draft.type === PICTURE) await learnShape(address)
    await loadBodies([{ msn_type: upload.draft.type }])
    updateCopy(key, { preview: address })
  }

  const preview = (file: File) => {
    previews.push(URL.createObjectURL(file))
    return previews.at(-1)!
  }

  const pickPictures = useTask(async () => {
    if (!mayWrite()) return
    const files = await chooseImages()
    let answered = files.length ? takeAnswered() : undefined // read before the uploads: the user may quote another message meanwhile
    for (const file of files) {
      const address = preview(file)
      await learnShape(address) // so that the row has its final height from the start
      await add(file, { type: PICTURE, content: '', answered }, address)
      answered = undefined
    }
  })

  const pickVideo = useTask(async () => {
    const file = mayWrite() ? await chooseVideo() : undefined
    if (!file) return
    if (Math.ceil(file.size / 1024) < LARGEST_VIDEO * 1024) await add(file, { type: VIDEO, content: '' }, preview(file))
    else void showModal({ title: '提示', content: `视频超出限制${LARGEST_VIDEO}MB`, showCancel: false })
  })

  function retry(key: string) {
    setUndelivered(key, false)
    enqueue(key)
  }

  return { pickPictures: pickPictures.run, pickVideo: pickVideo.run, retry, restore, waiting: uploads as ReadonlyMap<string, Upload> }
}
