import { uploadFile } from '@/platform/http'
import { chooseImages } from '@/platform/pickers'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { stripVideoLocation } from '@/platform/stripVideoLocation'
import { abortOnUserSwitch } from '@/platform/userSwitch'
import { getAuthSessionSnapshot } from './authSession'
import { HTTP_REQUEST_URL, TOKENNAME } from './config'
import { isLoginFailure } from './errors'
import { readReply } from './request'

const MAX_PICTURE_BYTES = 10 * 1024 * 1024

/** Pixels of an avatar's shorter side. It is never shown larger, and lists load many of them. */
const AVATAR_SIZE = 480

/** Resolves with the picture's URL. Fails with a text for the user, or without one if the network has failed. */
export async function uploadImage(
  file: File,
  path = 'upload/image',
  onProgress?: (progress: number) => void,
  shorterSide?: number,
) {
  const picture = await abortOnUserSwitch(
    shrinkPicture(file, shorterSide).catch(() => {
      throw new Error('无法识别这个文件，请选择 JPG 或 PNG 图片')
    }),
  )
  if (picture.size > MAX_PICTURE_BYTES) throw new Error('图片不能超过 10MB，请换一张小一些的')
  return upload(picture, path, onProgress)
}

export const uploadVideo = async (file: File, onProgress?: (progress: number) => void) =>
  upload(await stripVideoLocation(file), 'upload/video', onProgress)

/** An error without a text lets the screen show its own. */
async function upload(file: File, path: string, onProgress?: (progress: number) => void) {
  const session = getAuthSessionSnapshot()
  const body = await abortOnUserSwitch(
    uploadFile({
      url: `${HTTP_REQUEST_URL}/api/${path}`,
      file,
      onProgress,
      headers: { 'Form-type': 'app', ...(session.token && { [TOKENNAME]: `Bearer ${session.token}` }) },
    }),
  ).catch(error => {
    throw isLoginFailure(error) ? error : new Error('')
  })
  const uploaded = readReply(body, session).data as { src?: string; path?: string; url?: string } | null | undefined
  const fileUrl = uploaded?.src || uploaded?.path || uploaded?.url
  if (!fileUrl) throw new Error('')
  return fileUrl
}

/** Lets the user choose and upload their avatar. Returns nothing if they cancel. */
export async function pickAndUploadAvatar(path?: string) {
  const [file] = await chooseImages({ count: 1 })
  return file && uploadImage(file, path, undefined, AVATAR_SIZE)
}
