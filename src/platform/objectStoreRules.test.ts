import { expect, test, vi } from 'vitest'
import {
  buildOSSFileUrl,
  makeObjectKey,
  makeObjectName,
  readCredentials,
  readStorageError,
  readPolicy,
  getSizeError,
} from './objectStoreRules'

const credentials = { host: 'bucket.example.com/', policy: 'cA==', accessid: 'id', signature: 'sign' }
const { host: _host, ...credentialsWithoutHost } = credentials

test.each([
  ['an envelope', { status: 200, data: credentials }],
  ['an envelope in an envelope', { status: '200', data: { data: credentials } }],
  [
    'the record alone, with other names',
    { ...credentialsWithoutHost, endpoint: 'https://bucket.example.com', accessid: '', access_key_id: 'id' },
  ],
  ['a server whose storage has http', { ...credentials, host: 'HTTP://bucket.example.com' }],
])('reads credentials from %s', (_, reply) => {
  expect(readCredentials(reply)).toMatchObject({
    host: 'https://bucket.example.com',
    policy: 'cA==',
    keyId: 'id',
    signature: 'sign',
  })
})

test.each([
  [undefined, '获取上传凭证失败：未返回数据'],
  [{ status: 500, data: credentials }, '上传凭证格式错误：未返回数据'],
  [{ ...credentials, policy: ' ', signature: '' }, '上传凭证格式错误：缺少必要字段 [policy]'],
  [{ ...credentials, signature: '' }, '上传凭证格式错误：缺少必要字段 [signature]'],
])('reading credentials from %j fails with %s', (reply, message) => {
  expect(() => readCredentials(reply)).toThrow(message)
})

test.each([
  ['C:\\photos\\my pic (1).JPG', 'a.png', 'my_pic_1_.JPG'],
  ['photo', 'a.png', 'photo.mp4'], // a name without an extension is taken for a video's
  ['../../etc/passwd.png', 'a.png', 'passwd.png'],
  ['...', 'a.png', expect.stringMatching(/^\d+_[a-z\d]{1,13}\.mp4$/)],
  [undefined, '/tmp/film.MOV', expect.stringMatching(/^\d+_[a-z\d]{1,13}\.mov$/)],
])('the file name %j for the local file %j becomes %s', (fileName, path, name) => {
  expect(makeObjectName(fileName, path)).toEqual(name)
})

test('a policy limits the file size, and its prefix replaces the folder, unless the policy is unreadable', () => {
  const policy = btoa(
    JSON.stringify({
      conditions: [['starts-with', '$key', 'users/42/'], ['content-length-range', 1, 1048576], { bucket: 'b' }],
    }),
  )
  const { prefix, sizeLimits } = readPolicy(policy)
  expect(makeObjectKey('a.png', prefix, '/elsewhere/')).toBe('users/42/a.png')
  expect(getSizeError(1048576, sizeLimits)).toBeUndefined()
  expect(getSizeError(1048577, sizeLimits)).toBe('文件大小不符合要求：1.00MB，允许范围：0.00MB - 1.00MB')

  vi.spyOn(console, 'warn').mockReturnValue()
  expect(makeObjectKey('a.png', readPolicy('?').prefix, ' /orvapp_mobile/image/ ')).toBe('orvapp_mobile/image/a.png')
})

test.each([
  ['<Error><Message>Too old</Message>Policy Condition failed</Error>', 'Too old'],
  ['<b>Policy Condition failed: ["eq"]</b>', 'Policy 验证失败: ["eq"]'],
  ['{"Message":"no"}', 'no'],
  [
    '<Error><Code>EntityTooLarge</Code><Message>Your proposed upload exceeds…</Message></Error>',
    '文件太大，请换一个小一些的',
  ],
  ['<html><h1>502 Bad Gateway</h1></html>', '上传失败'],
  ['', '上传失败'],
])('reads the error message of %j: %s', (text, message) => {
  expect(readStorageError(text)).toBe(message)
})

test.each([
  [['b.example.com/', '/a/b.png'], 'https://b.example.com/a/b.png'],
  [['b.example.com', 'a.png', 'HTTP://static.example.com//'], 'HTTP://static.example.com/a.png'],
  [['b.example.com', ''], 'https://b.example.com'],
  [['', ''], ''],
])('the file at %j has the URL %s', ([host, key, publicHost], url) => {
  expect(buildOSSFileUrl(host!, key!, publicHost)).toBe(url)
})
