import { onScopeDispose, reactive, ref } from 'vue'
import { getOSSTempCredentials } from '@/api/upload'
import { showModal, toast } from '@/platform/feedback'
import { uploadToOSS } from '@/platform/objectStore'
import type { UploadOptions } from '@/platform/objectStore'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { stripVideoLocation } from '@/platform/stripVideoLocation'
import { showError } from '@/screen/showError'
import { useStaleGuard } from '@/screen/useStaleGuard'

const BYTES_PER_KB = 1024
const MAX_PICTURE_KB = 10 * 1024 // 10 MB
const MAX_VIDEO_MB = 200
/** Video formats that every phone plays. A name without an extension is accepted. */
const PLAYABLE_NAME = /^[^.]*$|\.(?:mp4|mov|webm)$/i

const PICTURES_FAILED = '图片上传失败，请重试'

/** State of a running upload, shown over the page. */
export interface Upload {
  text: string
  percent: number
  /** The network is down. */
  isWaitingForNetwork: boolean
  cancel: () => void
}

/** The options that all uploads of a batch share. */
type BatchOptions = Pick<UploadOptions, 'getCredentials' | 'onWaiting' | 'signal'>

/** Uploads pictures and videos to the object storage, one batch at a time. */
export function useUploads() {
  const upload = ref<Upload>()
  const guard = useStaleGuard()
  onScopeDispose(() => upload.value?.cancel())

  /**
   * Shows the progress while `send` runs, and returns its result. Returns undefined after a failure or a cancellation,
   * or if the user has left the editor.
   */
  async function runUpload<Result>(
    text: string,
    failureText: string,
    send: (options: BatchOptions, progress: Upload) => Promise<Result>,
  ) {
    const isCurrent = guard.start()
    /** The upload continues if the login expires meanwhile. */
    const isWanted = () => isCurrent() || isCurrent.isOutdatedByLogin()
    const controller = new AbortController()
    const progress = reactive<Upload>({
      text,
      percent: 0,
      isWaitingForNetwork: false,
      cancel: () => controller.abort(),
    })
    const options: BatchOptions = {
      getCredentials: getOSSTempCredentials,
      signal: controller.signal,
      onWaiting: waiting => {
        progress.isWaitingForNetwork = waiting
      },
    }
    upload.value = progress
    try {
      const result = await send(options, progress)
      return isWanted() ? result : undefined
    } catch (error) {
      if (isWanted()) await showUploadError(error, failureText)
      return undefined
    } finally {
      upload.value = undefined
    }
  }

  /** Returns the URLs of the uploaded pictures, in the order in which they were chosen. */
  async function addPictures(maxCount: number) {
    const chosenFiles = await chooseFiles(() => chooseImages({ count: maxCount }), PICTURES_FAILED)
    const files = await removeLargePictures(chosenFiles ?? [])
    if (!files.length) return []
    const urls = await runUpload('图片上传中', PICTURES_FAILED, (options, progress) =>
      uploadPictures(files, options, progress),
    )
    return urls ?? []
  }

  async function addVideo() {
    const file = await chooseFiles(() => chooseVideo({ compressed: false }), '选择视频失败')
    if (!file) return undefined
    if (Math.ceil(file.size / BYTES_PER_KB) >= MAX_VIDEO_MB * 1024) {
      await showModal({ title: '提示', content: `视频超出限制${MAX_VIDEO_MB}MB`, showCancel: false })
      return undefined
    }
    if (!PLAYABLE_NAME.test(file.name)) {
      await showModal({
        title: '提示',
        content: '这个视频的格式不能播放，请选择 MP4、MOV 或 WebM 视频',
        showCancel: false,
      })
      return undefined
    }
    const url = await runUpload('视频上传中', '视频上传失败，请重试', async (options, progress) =>
      uploadToOSS(await stripVideoLocation(file), {
        ...options, // without `dir`: the default folder is the one for videos
        fileSize: file.size, // removing the location doesn't change it
        publicHost: import.meta.env.VITE_ASSET_HOST, // only videos are loaded from this host
        onProgress: percent => {
          progress.percent = percent
        },
      }),
    )
    if (url) toast('视频上传成功', 'success')
    return url
  }

  return reactive({ upload, addPictures, addVideo })
}

/** Tells the user which pictures are too large, and returns the others. */
async function removeLargePictures(files: readonly File[]) {
  const isTooLarge = (file: File) => Math.ceil(file.size / BYTES_PER_KB) >= MAX_PICTURE_KB
  const positions = files.flatMap((file, index) => (isTooLarge(file) ? index + 1 : []))
  if (positions.length) {
    await showModal({
      title: '提示',
      content: `第${positions.join(',')}张图片超出限制10MB，已过滤`,
      showCancel: false,
    })
  }
  return files.filter(file => !isTooLarge(file))
}

/**
 * Uploads all pictures at once. If only some of them fail, shows an error and returns the URLs of the others. Throws if
 * all fail.
 */
async function uploadPictures(files: readonly File[], options: BatchOptions, progress: Upload) {
  const percents = files.map(() => 0)
  let doneCount = 0
  function updateProgress() {
    progress.percent = percents.reduce((sum, percent) => sum + percent, 0) / files.length
    if (files.length > 1) progress.text = `图片上传中 (${Math.min(doneCount + 1, files.length)}/${files.length})`
  }

  updateProgress()
  const results = await Promise.allSettled(
    files.map(async (file, index) => {
      const onProgress = (percent: number) => {
        percents[index] = percent
        updateProgress()
      }
      const url = await uploadPicture(file, { ...options, onProgress })
      doneCount += 1
      onProgress(100)
      return url
    }),
  )
  const urls = results.flatMap(result => (result.status === 'fulfilled' ? result.value : []))
  const failure = results.find(result => result.status === 'rejected')?.reason
  if (failure && !urls.length) throw failure
  if (failure) await showUploadError(failure, PICTURES_FAILED)
  else toast('图片上传成功', 'success')
  return urls
}

async function uploadPicture(file: File, options: UploadOptions) {
  const picture = await shrinkPicture(file).catch(() => {
    throw new Error('无法识别这个文件，请选择 JPG 或 PNG 图片')
  })
  return uploadToOSS(picture, { ...options, dir: 'orvapp_mobile/image', fileSize: picture.size })
}

async function chooseFiles<Files>(choose: () => Promise<Files>, failureText: string) {
  try {
    return await choose()
  } catch (error) {
    await showUploadError(error, failureText)
    return undefined
  }
}

/** Shows no error if the user has cancelled or denied access, which the pickers report in these words. */
async function showUploadError(error: unknown, failureText: string) {
  if (!/cancel|取消|resultCode is wrong|permission/i.test(String((error as Error)?.message ?? error)))
    await showError(error, failureText)
}
