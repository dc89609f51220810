import { findServerFiles } from './serverFiles'
import { hearTime } from './serverTime'

/** How long a call may take when its caller doesn't say, and how long an upload may stand still. */
const NETWORK_TIMEOUT = 60_000
/** How long a line may say nothing, before it is asked once more. */
const PATIENCE = 10_000

export interface HttpRequest {
  method: string
  url: string
  headers?: Record<string, string>
  /** Goes into the address for GET and HEAD, into the body otherwise. */
  data?: object
  timeout?: number
  /** Nothing happens twice when it is sent twice. */
  repeatable?: boolean
}

/** Answers the body, parsed when it is JSON and as text when it isn't; fails when nothing comes back. */
export async function sendRequest({ method, url, headers = {}, data, timeout, repeatable }: HttpRequest): Promise<unknown> {
  const inAddress = /^(get|head)$/i.test(method)
  const request: RequestInit = {
    method: method.toUpperCase(),
    headers,
    body: inAddress || !data ? undefined : encodeBody(data, headers),
    cache: 'no-store', // identity cards and accounts are among the answers
    signal: AbortSignal.timeout(timeout || NETWORK_TIMEOUT),
  }
  const ask = () => fetch(inAddress ? withQuery(url, data) : url, request)
  const response = await (repeatable ? askPatiently(ask) : ask())
  hearTime(response.headers.get('date'))
  return parse(findServerFiles(url)(await response.text()))
}

/** A line that has just changed may swallow a call, and a slow one only answers late. So it is asked once more, and whoever answers first counts. */
async function askPatiently<Answer>(ask: () => Promise<Answer>) {
  const first = ask()
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise<true>((resolve) => { timer = setTimeout(resolve, PATIENCE, true) })
  const isSilent = await Promise.race([first.then(() => false), silence]).finally(() => clearTimeout(timer))
  return isSilent ? Promise.any([first, ask()]) : first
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
  return type.includes('application/x-www-form-urlencoded') ? withQuery('', data).slice(1) : JSON.stringify(data)
}

interface Upload {
  url: string
  file: Blob
  /** The form's field, "file" unless told otherwise. */
  field?: string
  headers?: Record<string, string>
  /** Further fields of the form. */
  form?: Record<string, string>
  onProgress?: (share: number) => void
  /** Gives it up. */
  signal?: AbortSignal
}

/** Answers the body like `sendRequest`. It takes as long as it takes: only a line on which nothing moves any more ends it. */
export const uploadFile = async (upload: Upload): Promise<unknown> => parse((await sendForm(upload)).text)

/** The same, for who wants to know the answer's status. */
export function sendForm({ url, file, field = 'file', headers = {}, form = {}, onProgress, signal }: Upload): Promise<{ status: number, text: string }> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const body = new FormData()
    for (const [name, value] of Object.entries(form)) body.append(name, value)
    body.append(field, file, file instanceof File ? file.name : 'upload')
    const call = new XMLHttpRequest() // fetch doesn't tell how far an upload is
    call.open('POST', url)
    for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value)

    let silence: ReturnType<typeof setTimeout>
    const listen = () => {
      clearTimeout(silence)
      silence = setTimeout(() => call.abort(), NETWORK_TIMEOUT)
    }
    call.upload.onprogress = ({ loaded, total }) => {
      listen()
      if (total) onProgress?.(loaded / total)
    }
    call.onprogress = listen
    call.onloadend = () => clearTimeout(silence)
    call.onload = () => resolve({ status: call.status, text: findServerFiles(url)(call.responseText) })
    call.onerror = call.onabort = () => reject(new Error('upload failed'))
    signal?.addEventListener('abort', () => call.abort())
    call.send(body)
    listen()
  })
}
