import { sendForm } from './http'
import { isOnline, onNetworkChange } from './network'
import {
  buildOSSFileUrl,
  makeObjectKey,
  makeObjectName,
  readCredentials,
  readStorageError,
  readPolicy,
  getSizeError,
} from './objectStoreRules'
import { abortOnUserSwitch } from './userSwitch'

export { buildOSSFileUrl } from './objectStoreRules'

export interface UploadOptions {
  /** Gets short-lived credentials for a folder. Called for each attempt, because they may expire during a pause. */
  getCredentials: (dir: string) => Promise<unknown>
  /** The folder, never an empty text. Default: the one that the credentials name, or else `DEFAULT_DIR`. */
  dir?: string
  /** The name of the stored file. Default: a random one. */
  fileName?: string
  /** The size of `file` in bytes. If the storage doesn't accept it, the upload fails before anything is sent. */
  fileSize?: number
  /** The host for reading the file, if it isn't the one for uploads. */
  publicHost?: string
  /** From 0 to 100. */
  onProgress?: (percent: number) => void
  /** Runs with `true` when the upload waits for the network, and with `false` when it continues. */
  onWaiting?: (waiting: boolean) => void
  /** Cancels the upload. */
  signal?: AbortSignal
}

const DEFAULT_DIR = 'orvapp_mobile/video'
const MAX_ATTEMPTS = 5

/** There was no reply, so a retry may succeed. */
class NoReplyError extends Error {}

/** Uploads a file to the object storage. Resolves with its public URL. Fails with a text for the user. */
export const uploadToOSS = (file: File, options: UploadOptions) => abortOnUserSwitch(uploadWithRetries(file, options))

async function uploadWithRetries(file: File, options: UploadOptions): Promise<string> {
  const { onWaiting, signal } = options
  const name = makeObjectName(options.fileName, file.name)
  for (let attempt = 1; ; attempt++) {
    try {
      return await uploadOnce(file, name, options)
    } catch (error) {
      if (signal?.aborted) throw new Error('已取消上传')
      if (!(error instanceof NoReplyError) || attempt === MAX_ATTEMPTS) throw error
      onWaiting?.(true)
      await waitForNetwork(attempt, signal)
      onWaiting?.(false)
    }
  }
}

async function uploadOnce(
  file: File,
  name: string,
  { getCredentials, dir, fileSize, publicHost, onProgress, signal }: UploadOptions,
) {
  const reply = await getCredentials(dir || DEFAULT_DIR).catch(error => {
    const hasNoReply = typeof error === 'string' // the request layer throws a text if a GET got no reply
    throw hasNoReply ? new NoReplyError(error) : error
  })
  const { host, folder, policy, keyId, signature, securityToken } = readCredentials(reply)
  const { prefix, sizeLimits } = readPolicy(policy)
  const key = makeObjectKey(name, prefix, dir ?? folder ?? DEFAULT_DIR) // the credentials can name the folder
  const sizeError = getSizeError(fileSize, sizeLimits)
  if (sizeError) throw new Error(sizeError)

  console.info('[upload] to the object storage', { host, key, prefix, withToken: Boolean(securityToken) })
  const { status, text } = await sendForm({
    url: host,
    file,
    signal,
    onProgress: progress => onProgress?.(progress * 100),
    form: {
      key,
      policy,
      OSSAccessKeyId: keyId,
      success_action_status: '200',
      signature,
      'x-oss-object-acl': 'public-read',
      ...(securityToken && { 'x-oss-security-token': securityToken }),
    },
  }).catch(() => {
    throw new NoReplyError('上传失败')
  })
  if (status !== 200 && status !== 204) throw new Error(readStorageError(text, status))
  return buildOSSFileUrl(host, key, publicHost)
}

/** While offline, waits for the network without a limit. Otherwise waits longer after each attempt. */
async function waitForNetwork(attempt: number, signal?: AbortSignal) {
  const online = await isOnline()
  await new Promise<void>(resolve => {
    const stopListening = onNetworkChange(isOnlineNow => {
      if (isOnlineNow) end()
    })
    const timer = online ? setTimeout(end, 1000 * 2 ** attempt) : undefined
    function end() {
      stopListening()
      clearTimeout(timer)
      signal?.removeEventListener('abort', end)
      resolve()
    }
    signal?.addEventListener('abort', end)
    if (signal?.aborted) end()
  })
  if (signal?.aborted) throw new Error('已取消上传')
}
