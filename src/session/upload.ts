import { uploadFile } from '@/platform/http'
import { chooseImages } from '@/platform/pickers'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { HTTP_REQUEST_URL, TOKENNAME } from './config'
import type { ApiEnvelope } from './request'
import { useAppStore } from './store'

const LONGEST_SIDE = 2560
const MOST_BYTES = 10 * 1024 * 1024

/** Answers the stored picture's address. Fails with words for the person, or without any when the line broke. */
export async function uploadImage(file: File, path = 'upload/image') {
  const picture = await shrinkPicture(file, LONGEST_SIDE).catch(() => { throw new Error('无法识别这个文件，请选择 JPG 或 PNG 图片') })
  if (picture.size > MOST_BYTES) throw new Error('图片不能超过 10MB，请换一张小一些的')
  return upload(picture, path)
}

/** The same for a video, which goes as it is. */
export const uploadVideo = (file: File) => upload(file, 'upload/video')

async function upload(file: File, path: string) {
  const { token } = useAppStore()
  const reply = await uploadFile({
    url: `${HTTP_REQUEST_URL}/api/${path}`,
    file,
    headers: { 'Form-type': 'app', ...token && { [TOKENNAME]: `Bearer ${token}` } },
  }).catch(() => undefined) as Partial<ApiEnvelope<{ src?: string, path?: string, url?: string }>> | undefined
  const address = Number(reply?.status) === 200 ? reply?.data?.src || reply?.data?.path || reply?.data?.url : undefined
  if (!address) throw new Error(reply?.message || reply?.msg)
  return address
}

/** Lets the person choose a picture; answers nothing when there is none. */
export async function pickAndUploadImage(path?: string) {
  const [file] = await chooseImages({ count: 1 })
  return file && uploadImage(file, path)
}
