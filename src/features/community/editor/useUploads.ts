import { onScopeDispose, reactive, ref } from 'vue'
import { getOSSTempCredentials } from '@/api/upload'
import { showModal, toast } from '@/platform/feedback'
import { uploadToOSS } from '@/platform/objectStore'
import type { StoreOptions } from '@/platform/objectStore'
import { chooseImages, chooseVideo } from '@/platform/pickers'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { stripVideoLocation } from '@/platform/stripVideoLocation'
import { showError } from '@/screen/showError'
import { useStaleGuard } from '@/screen/useStaleGuard'

const KB = 1024
const LARGEST_PICTURE = 10 * KB
const LARGEST_FILM = 200
/** Video formats that every phone plays. A name without an extension is accepted. */
const PLAYABLE = /^[^.]*$|\.(?:mp4|mov|webm)$/i

/** State of a running upload, shown over the page. */
export interface Upload {
  text: string
  percent: number
  /** The network is down. */
  waiting: boolean
  giveUp: () => void
}

/** Uploads pictures and videos to the object storage, one batch at a time. */
export function useUploads() {
  const upload = ref<Upload>()
  const guard = useStaleGuard()
  onScopeDispose(() => upload.value?.giveUp())

  /** Returns the result of `send`. Returns undefined after a failure, a cancellation or a newer upload. */
  async function watch<Sent>(text: string, fallback: string, send: (options: Pick<StoreOptions, 'getCredentials' | 'onWaiting' | 'signal'>, shown: Upload) => Promise<Sent>) {
    const ticket = guard.start()
    /** An upload survives a login that expires meanwhile. */
    const wanted = () => ticket() || ticket.isOutdatedByLogin()
    const control = new AbortController()
    const shown = reactive<Upload>({ text, percent: 0, waiting: false, giveUp: () => control.abort() })
    upload.value = shown
    try {
      const sent = await send({ getCredentials: getOSSTempCredentials, signal: control.signal, onWaiting: (waiting) => { shown.waiting = waiting } }, shown)
      return wanted() ? sent : undefined
    } catch (error) {
      if (wanted()) await tell(error, fallback)
      return undefined
    } finally {
      upload.value = undefined
    }
  }

  /** Returns the addresses of the uploaded pictures, in the order in which they were chosen. */
  async function addPictures(most: number) {
    const files = await pick(() => chooseImages({ count: most }), '图片上传失败，请重试') ?? []
    const good = files.filter(file => Math.ceil(file.size / KB) < LARGEST_PICTURE)
    if (good.length < files.length) {
      const places = files.flatMap((file, place) => good.includes(file) ? [] : place + 1)
      await showModal({ title: '提示', content: `第${places.join(',')}张图片超出限制10MB，已过滤`, showCancel: false })
    }
    if (!good.length) return []

    return await watch('图片上传中', '图片上传失败，请重试', async (options, shown) => {
      const percents = good.map(() => 0)
      let done = 0
      const say = () => {
        shown.percent = percents.reduce((sum, percent) => sum + percent, 0) / good.length
        shown.text = good.length > 1 ? `图片上传中 (${Math.min(done + 1, good.length)}/${good.length})` : '图片上传中'
      }
      say()
      const sent = await Promise.allSettled(good.map(async (file, place) => {
        const picture = await shrinkPicture(file).catch(() => { throw new Error('无法识别这个文件，请选择 JPG 或 PNG 图片') })
        const address = await uploadToOSS(picture, {
          ...options,
          dir: 'orvapp_mobile/image',
          fileSize: picture.size,
          onProgress(percent) {
            percents[place] = percent
            say()
          },
        })
        done += 1
        percents[place] = 100
        say()
        return address
      }))
      // Keeps the uploaded pictures, even if others failed.
      const arrived = sent.flatMap(result => result.status === 'fulfilled' ? result.value : [])
      const failure = sent.find(result => result.status === 'rejected')?.reason
      if (failure && !arrived.length) throw failure
      if (failure) await tell(failure, '图片上传失败，请重试')
      else toast('图片上传成功', 'success')
      return arrived
    }) ?? []
  }

  async function addFilm() {
    const file = await pick(() => chooseVideo({ compressed: false }), '选择视频失败')
    if (!file) return undefined
    if (Math.ceil(file.size / KB) >= LARGEST_FILM * KB) {
      await showModal({ title: '提示', content: `视频超出限制${LARGEST_FILM}MB`, showCancel: false })
      return undefined
    }
    if (!PLAYABLE.test(file.name)) {
      await showModal({ title: '提示', content: '这个视频的格式不能播放，请选择 MP4、MOV 或 WebM 视频', showCancel: false })
      return undefined
    }
    const address = await watch('视频上传中', '视频上传失败，请重试', async (options, shown) => uploadToOSS(await stripVideoLocation(file), {
      ...options,
      fileSize: file.size,
      publicHost: import.meta.env.VITE_ASSET_HOST,
      onProgress: (percent) => { shown.percent = percent },
    }))
    if (address) toast('视频上传成功', 'success')
    return address
  }

  return reactive({ upload, addPictures, addFilm })
}

async function pick<Files>(choose: () => Promise<Files>, fallback: string) {
  try {
    return await choose()
  } catch (error) {
    await tell(error, fallback)
    return undefined
  }
}

/** Shows no error if the user has cancelled or denied access. */
async function tell(error: unknown, fallback: string) {
  if (!/cancel|取消|resultCode is wrong|permission/i.test(String((error as Error)?.message ?? error))) await showError(error, fallback)
}
