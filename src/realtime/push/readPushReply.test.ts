import { expect, test } from 'vitest'
import { readPushReply } from './readPushReply'

test.each<[string, unknown, ReturnType<typeof readPushReply>['outcome'], boolean]>([
  ['a bound phone', { status: '200', data: { affected_devices: 1 } }, 'done', false],
  ['no phone bound', { status: 200, data: { affected_devices: 0 } }, 'nothingChanged', false],
  ['an unknown phone', { status: 404, data: { gateway_code: 'not_found' } }, 'unknownPhone', false],
  ['no reply', '请求失败', 'failed', true],
  ['a busy server', { status: 429 }, 'failed', true],
  ['a broken server', { data: { code: '500' } }, 'failed', true],
  ['a refusal', { status: 400 }, 'failed', false],
  ['an expired login', { status: 410000 }, 'failed', false],
  ['a refusal that the server wants to be retried', { status: 400, retryable: true }, 'failed', true],
  [
    'a broken server that wants no retry',
    { status: 500, retryable: true, data: { retryable: false } },
    'failed',
    false,
  ],
])('%s: reads the outcome, and whether to try again', (_, reply, outcome, retryable) => {
  expect(readPushReply('bind', reply)).toMatchObject({ outcome, retryable })
})

test("the log has the server's message and the request's id, but not the push token", () => {
  const reply = { status: 500, msg: ' 系统繁忙 ', data: { request_id: 'r-1', push_token: 'secret' } }
  expect(readPushReply('report', reply).reason).toBe('status=500, message=系统繁忙, request_id=r-1, retryable=true')
  expect(readPushReply('report', '请求失败').reason).toBe('message=请求失败, retryable=true')
})
