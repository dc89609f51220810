import { uploadFile } from '@/platform/http'
import { chooseImages } from '@/platform/pickers'
import { shrinkPicture } from '@/platform/shrinkPicture'
import { getAuthSessionSnapshot, isSameAuthSession } from './authSession'
import type { AuthSessionSnapshot } from './authSession'
import { HTTP_REQUEST_URL, TOKENNAME } from './config'
import type { RequestError } from './errors'
import { readReply } from './request'

const LONGEST_SIDE = 2560
const MOST_BYTES = 10 * 1024 * 1024

/** Answers the stored picture's address. Fails with words for the person, or without any when the line broke. */
export async function uploadImage(file: File, path = 'upload/image', onProgress?: (share: number) => void) {
  const session = getAuthSessionSnapshot()
  const picture = await shrinkPicture(file, LONGEST_SIDE).catch(() => { throw new Error('无法识别这个文件，请选择 JPG 或 PNG 图片') })
  if (picture.size > MOST_BYTES) throw new Error('图片不能超过 10MB，请换一张小一些的')
  return upload(picture, path, session, onProgress)
}

/** The same for a video, which goes as it is. */
export const uploadVideo = (file: File) => upload(file, 'upload/video')

async function upload(file: File, path: string, session = getAuthSessionSnapshot(), onProgress?: (share: number) => void) {
  const body = await uploadFile({
    url: `${HTTP_REQUEST_URL}/api/${path}`,
    file,
    onProgress,
    headers: { 'Form-type': 'app', ...session.token && { [TOKENNAME]: `Bearer ${session.token}` } },
  }).catch(() => { throw new Error('') })
  stopWhenLeft(session)
  const { src, path: stored, url } = Object(readReply(body, session).data) as { src?: string, path?: string, url?: string }
  const address = src || stored || url
  if (!address) throw new Error('')
  return address
}

/** Choosing and uploading take their time. Whoever has signed in since must not find the picture among their own things. */
function stopWhenLeft(session: AuthSessionSnapshot) {
  if (!isSameAuthSession(session, getAuthSessionSnapshot())) throw { staleAuthSession: true } satisfies Partial<RequestError>
}

/** Lets the person choose a picture; answers nothing when there is none. */
export async function pickAndUploadImage(path?: string) {
  const session = getAuthSessionSnapshot()
  const [file] = await chooseImages({ count: 1 })
  stopWhenLeft(session)
  return file && uploadImage(file, path)
}
