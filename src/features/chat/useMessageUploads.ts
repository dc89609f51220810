import { onScopeDispose } from 'vue'
import { PICTURE, VIDEO } from '@/domain/messages/content'
import type { Draft } from '@/domain/messages/draft'
import { loadPictureRatio } from '@/domain/messages/pictureRatios'
import { showModal, toast } from '@/platform/feedback'
import { deletePendingFile, loadPendingFile, keepPendingFile } from '@/platform/pendingFiles'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { getReason } from '@/screen/problem'
import { useTask } from '@/screen/useTask'
import { getAuthSessionSnapshot, isSameAuthSession } from '@/session/authSession'
import { uploadImage, uploadVideo } from '@/session/upload'
import { loadBodyComponents } from './messageBodies'
import type { Room } from './room'
import type { Outbox } from './useOutbox'

const MAX_VIDEO_MEGABYTES = 200

interface Upload {
  /** Name under which the file is stored on the phone. */
  fileKey: string
  draft: Draft
}

/**
 * Chosen pictures and videos show at once. They are uploaded one after the other, and sent in the order in which they
 * were chosen.
 */
export function useMessageUploads(
  room: Room,
  { mayWrite, appendCopy, sendCopy, setUndelivered, updateCopy }: Outbox,
  takeQuotedMessage: () => Draft['answered'],
) {
  const previewUrls: string[] = []
  onScopeDispose(() => previewUrls.forEach(url => URL.revokeObjectURL(url)))
  /** Files that aren't uploaded yet, by the key of their message. */
  const uploads = new Map<string, Upload>()
  let queue = Promise.resolve()

  async function addUpload(file: File, draft: Draft, previewUrl: string) {
    await loadBodyComponents([{ msn_type: draft.type }]) // the component for this kind may not be loaded yet
    const key = appendCopy(draft, previewUrl)
    uploads.set(key, { fileKey: keepPendingFile(file), draft })
    enqueue(key)
  }

  function enqueue(key: string) {
    const session = getAuthSessionSnapshot()
    const isOtherUser = () => {
      const { uid } = getAuthSessionSnapshot()
      return uid !== '' && uid !== session.uid // empty: the login has expired, but nobody else has signed in
    }
    queue = queue.then(async () => {
      const upload = uploads.get(key)
      if (!upload || isOtherUser()) return // uploaded already, or another user has signed in
      const { fileKey, draft } = upload
      try {
        const storedFile = await loadPendingFile(fileKey)
        if (!storedFile) throw new Error('原文件已不在手机上，请重新选择')
        const content = await (draft.type === PICTURE ? uploadImage(storedFile) : uploadVideo(storedFile))
        // The login changed during the upload, and the message could be sent as another user. The file stays stored:
        // when the same user is back, `restore` shows it.
        if (!isSameAuthSession(session, getAuthSessionSnapshot())) return
        uploads.delete(key)
        deletePendingFile(fileKey)
        sendCopy(key, { ...draft, content })
      } catch (error) {
        if (isOtherUser()) return // nothing is stored or shown for another user
        setUndelivered(key, true)
        toast(getReason(error, draft.type === PICTURE ? '图片上传失败' : '视频上传失败，请重试'))
      }
    })
  }

  /**
   * Shows a file that wasn't uploaded before the app was closed or the login ended. It is uploaded when the user taps
   * retry.
   */
  async function restore(key: string, upload: Upload) {
    uploads.set(key, upload)
    const storedFile = await loadPendingFile(upload.fileKey)
    if (!storedFile) return
    const previewUrl = createPreview(storedFile)
    if (upload.draft.type === PICTURE) await loadPictureRatio(previewUrl)
    await loadBodyComponents([{ msn_type: upload.draft.type }])
    updateCopy(key, { preview: previewUrl })
  }

  /**
   * Runs `add`, which reads the chosen files and shows them. Large ones take seconds, in which the user may leave the
   * chat.
   */
  async function addFiles(add: () => Promise<void>) {
    room.isAddingFiles = true
    await add().finally(() => {
      room.isAddingFiles = false
    })
  }

  const createPreview = (file: File) => {
    previewUrls.push(URL.createObjectURL(file))
    return previewUrls.at(-1)!
  }

  const pickPictures = useTask(async () => {
    if (!mayWrite()) return
    const files = await chooseImages()
    // At once: during the uploads, the user may quote another message.
    let quotedMessage = files.length ? takeQuotedMessage() : undefined
    await addFiles(async () => {
      for (const file of files) {
        const previewUrl = createPreview(file)
        await loadPictureRatio(previewUrl) // so that the row has its final height from the start
        await addUpload(file, { type: PICTURE, content: '', answered: quotedMessage }, previewUrl)
        quotedMessage = undefined // only the first picture replies to it
      }
    })
  })

  const pickVideo = useTask(async () => {
    const file = mayWrite() ? await chooseVideo() : undefined
    if (!file) return
    const kilobytes = Math.ceil(file.size / 1024)
    if (kilobytes < MAX_VIDEO_MEGABYTES * 1024)
      await addFiles(() => addUpload(file, { type: VIDEO, content: '' }, createPreview(file)))
    else void showModal({ title: '提示', content: `视频超出限制${MAX_VIDEO_MEGABYTES}MB`, showCancel: false })
  })

  function retry(key: string) {
    setUndelivered(key, false)
    enqueue(key)
  }

  return {
    pickPictures: pickPictures.run,
    pickVideo: pickVideo.run,
    retry,
    restore,
    pending: uploads as ReadonlyMap<string, Upload>,
  }
}
