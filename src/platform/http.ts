import { addHostToPaths } from './serverFiles'
import { syncServerTime } from './serverTime'

/** Milliseconds: the default timeout of a request, and the longest time without progress of an upload. */
const NETWORK_TIMEOUT = 60_000
/** Milliseconds without a reply until a request is sent again. */
const HEDGE_DELAY = 10_000

export interface HttpRequest {
  method: string
  url: string
  headers?: Record<string, string>
  /** Becomes the query of a GET or HEAD, otherwise the body. */
  data?: object
  timeout?: number
  /** The request may be sent twice without harm. */
  repeatable?: boolean
}

/** Resolves with the body, whatever the reply's status: parsed if it is JSON, otherwise as text. Fails without a reply. */
export async function sendRequest({ method, url, headers = {}, data, timeout, repeatable }: HttpRequest): Promise<unknown> {
  const isDataInQuery = /^(get|head)$/i.test(method)
  const request: RequestInit = {
    method: method.toUpperCase(),
    headers,
    body: isDataInQuery || !data ? undefined : encodeBody(data, headers),
    cache: 'no-store', // replies contain identity cards and accounts
    signal: AbortSignal.timeout(timeout || NETWORK_TIMEOUT),
  }
  const send = () => fetch(isDataInQuery ? withQuery(url, data) : url, request)
  const response = await (repeatable ? sendHedged(send) : send())
  syncServerTime(response.headers.get('date'))
  return parse(addHostToPaths(await response.text(), url))
}

/**
 * Hedged request: without a reply after `HEDGE_DELAY`, sends it again. The first reply wins. Requests can get lost when the
 * phone changes its network.
 */
async function sendHedged<Result>(send: () => Promise<Result>) {
  const first = send()
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<true>((resolve) => { timer = setTimeout(resolve, HEDGE_DELAY, true) })
  const hasTimedOut = await Promise.race([first.then(() => false), timeout]).finally(() => clearTimeout(timer))
  return hasTimedOut ? Promise.any([first, send()]) : first
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function withQuery(url: string, data: object = {}) {
  const pairs = Object.entries(data)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(typeof value === 'object' ? JSON.stringify(value) : String(value))}`)
  if (!pairs.length) return url
  return url + (url.includes('?') ? '&' : '?') + pairs.join('&')
}

function encodeBody(data: object, headers: Record<string, string>) {
  const type = Object.entries(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1] ?? ''
  if (!type.includes('application/x-www-form-urlencoded')) return JSON.stringify(data)
  const query = withQuery('', data)
  return query.slice(1) // without the question mark
}

interface Upload {
  url: string
  file: Blob
  /** Name of the form field. Default: "file". */
  field?: string
  headers?: Record<string, string>
  /** More fields of the form. */
  form?: Record<string, string>
  /** `progress` is between 0 and 1. */
  onProgress?: (progress: number) => void
  /** Cancels the upload. */
  signal?: AbortSignal
}

/** Resolves with the body, like `sendRequest`. There is no time limit, as long as the upload makes progress. */
export const uploadFile = async (upload: Upload): Promise<unknown> => parse((await sendForm(upload)).text)

/** Like `uploadFile`, but also resolves with the reply's status. */
export function sendForm({ url, file, field = 'file', headers = {}, form = {}, onProgress, signal }: Upload): Promise<{ status: number, text: string }> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const body = new FormData()
    for (const [name, value] of Object.entries(form)) body.append(name, value)
    body.append(field, file, file instanceof File ? file.name : 'upload')
    const xhr = new XMLHttpRequest() // fetch doesn't report upload progress
    xhr.open('POST', url)
    for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value)

    let timeout: ReturnType<typeof setTimeout>
    const restartTimeout = () => {
      clearTimeout(timeout)
      timeout = setTimeout(() => xhr.abort(), NETWORK_TIMEOUT)
    }
    xhr.upload.onprogress = ({ loaded, total }) => {
      restartTimeout()
      if (total) onProgress?.(loaded / total)
    }
    xhr.onprogress = restartTimeout
    xhr.onloadend = () => clearTimeout(timeout)
    xhr.onload = () => resolve({ status: xhr.status, text: addHostToPaths(xhr.responseText, url) })
    xhr.onerror = xhr.onabort = () => reject(new Error('upload failed'))
    signal?.addEventListener('abort', () => xhr.abort())
    xhr.send(body)
    restartTimeout()
  })
}
