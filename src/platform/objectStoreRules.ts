import { TOO_LARGE_TEXT } from './http'

/** The object storage accepts uploads as a form with a signed policy. The policy limits the file's name and size. */

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null

/** Servers use different names for each part of the credentials. */
const fieldNames = {
  host: ['host', 'endpoint', 'bucketHost', 'bucket', 'domain'],
  folder: ['dir', 'prefix', 'path', 'keyPrefix'],
  policy: ['policy', 'Policy', 'policyBase64'],
  keyId: ['accessid', 'accessKeyId', 'AccessKeyId', 'OSSAccessKeyId', 'access_key_id'],
  signature: ['signature', 'Signature', 'sign'],
  securityToken: ['securityToken', 'SecurityToken', 'stsToken', 'token'],
}

const requiredFields = {
  host: 'host/endpoint',
  policy: 'policy',
  keyId: 'accessid/accessKeyId',
  signature: 'signature',
} as const

export function readCredentials(reply: unknown) {
  if (reply == null) throw new Error('获取上传凭证失败：未返回数据')
  const record = findRecord(reply)
  if (!record) throw new Error('上传凭证格式错误：未返回数据')
  const readField = (part: keyof typeof fieldNames) => fieldNames[part].map(name => record[name]).find(Boolean)
  for (const [part, label] of Object.entries(requiredFields)) {
    if (!String(readField(part as keyof typeof requiredFields) ?? '').trim())
      throw new Error(`上传凭证格式错误：缺少必要字段 [${label}]`)
  }
  const readText = (part: keyof typeof fieldNames) => String(readField(part) ?? '')
  return {
    host: withScheme(readText('host')).replace(/\/$/, ''),
    folder: readText('folder') || undefined,
    policy: readText('policy'),
    keyId: readText('keyId'),
    signature: readText('signature'),
    securityToken: readText('securityToken'),
  }
}

/** Some servers send the credentials alone, others in one or two envelopes. */
function findRecord(reply: unknown): Fields | undefined {
  if (!isRecord(reply)) return undefined
  if (!reply.status) return reply
  if (String(reply.status) !== '200' || !isRecord(reply.data)) return undefined
  return isRecord(reply.data.data) ? reply.data.data : reply.data
}

/** Browsers and phones don't let a page with https send a file to an address without. */
const withScheme = (host: string) => {
  const [, scheme = 'https:', rest] = /^(https?:)?(?:\/\/)?(.*)$/i.exec(host.trim())!
  return `${globalThis.location?.protocol === 'http:' ? scheme : 'https:'}//${rest}`
}

/** Bytes. */
interface SizeLimits {
  min: number
  max: number
}

/** An unreadable policy sets no limits here. The storage checks them anyway. */
export function readPolicy(policy: string): { prefix: string; sizeLimits: SizeLimits[] } {
  let conditions: unknown[] = []
  try {
    const text = new TextDecoder().decode(Uint8Array.from(atob(policy), letter => letter.charCodeAt(0)))
    const parsed = (JSON.parse(text) as Fields).conditions
    conditions = Array.isArray(parsed) ? parsed : []
  } catch (error) {
    console.warn('[upload] the policy could not be read', error)
  }
  // Such as ['starts-with', '$key', 'users/42/'] and ['content-length-range', 1, 1048576].
  const rules = conditions.filter(Array.isArray)
  const prefixRule = rules.find(([kind, field, prefix]) => kind === 'starts-with' && field === '$key' && prefix)
  return {
    prefix: String(prefixRule?.[2] ?? ''),
    sizeLimits: rules
      .filter(rule => rule[0] === 'content-length-range' && rule.length === 3)
      .map(([, min, max]) => ({ min: Number.parseInt(min) || 0, max: Number.parseInt(max) || Infinity })),
  }
}

/** Returns an error text if the size isn't allowed. */
export function getSizeError(size: number | undefined, sizeLimits: readonly SizeLimits[]) {
  const violated = sizeLimits.find(({ min, max }) => size !== undefined && (size < min || size > max))
  if (!violated) return undefined
  const [actual, min, max] = [size!, violated.min, violated.max].map(bytes => `${(bytes / 1024 ** 2).toFixed(2)}MB`)
  return `文件大小不符合要求：${actual}，允许范围：${min} - ${max}`
}

// Some videos have a name without an extension.
const getExtension = (name: string) => /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? 'mp4'

/**
 * Keeps only safe characters of `fileName`. If none is left, the name is random. Without `fileName`, the local `path`
 * gives the extension.
 */
export function makeObjectName(fileName: string | undefined, path: string) {
  const extension = getExtension(fileName || path)
  const nameWithoutFolders = (fileName ?? '').replace(/^.*[/\\]/s, '')
  const name = nameWithoutFolders
    .replace(/[^\w.-]/g, '_')
    .replace(/^\.+|\.+$/g, '')
    .replace(/_{2,}/g, '_')
  if (!name) return `${Date.now()}_${Math.random().toString(36).slice(2, 15)}.${extension}`
  return name.includes('.') ? name : `${name}.${extension}`
}

const joinPath = (...parts: string[]) => parts.filter(Boolean).join('/').replace(/\/+/g, '/')

/** The prefix that the policy requires replaces the folder. */
export function makeObjectKey(name: string, prefix: string, folder: string) {
  if (!prefix) return joinPath(folder.trim().replace(/^\/+|\/+$/g, ''), name)
  const requiredPrefix = prefix.replace(/\/+$/, '')
  const key = joinPath(requiredPrefix, name)
  // `joinPath` has changed a prefix that contains a double slash.
  if (!key.startsWith(requiredPrefix)) throw new Error(`ObjectKey 必须以 "${prefix}" 开头，当前为: "${key}"`)
  return key
}

/** Reads the storage's error message, from XML or JSON. */
export function readStorageError(text: string, status?: number) {
  if (status === 413 || text.includes('<Code>EntityTooLarge</Code>')) return TOO_LARGE_TEXT
  const message = /<Message>(.*?)<\/Message>/s.exec(text)?.[1]
  if (message) return message
  if (text.includes('The specified object is not valid')) return '对象键格式不正确，请检查文件名和路径'
  if (/Policy Condition failed|Invalid according to Policy/.test(text)) {
    const detail = /Policy Condition failed[:\s]*([^<]*)/i.exec(text)?.[1]?.trim()
    return `Policy 验证失败${detail ? `: ${detail}` : ''}`
  }
  try {
    const { message, Message } = Object(JSON.parse(text)) as Fields
    return String(message || Message || '上传失败')
  } catch {
    // The page of a gateway says nothing to users.
    return /<html/i.test(text) ? '上传失败' : text.slice(0, 200) || '上传失败'
  }
}

/** URL of an uploaded file. With `publicHost`, files are read from another host than the one that accepts uploads. */
export function buildOSSFileUrl(host: string, key: string, publicHost = '') {
  /** Unlike `withScheme`, leaves a missing host empty. */
  const normalizeHost = (rawHost: string) => {
    const text = rawHost.trim().replace(/\/+$/, '')
    return !text || /^https?:\/\//i.test(text) ? text : `https://${text}`
  }
  const base = normalizeHost(publicHost) || normalizeHost(host)
  const path = key.replace(/^\/+/, '')
  return path ? `${base}/${path}` : base
}
