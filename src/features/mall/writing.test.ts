/*
 * Simulates a server that saves an address but whose answer gets lost, and checks when sending the
 * form again changes that address and when it adds another. The mocked calls share `rows`, `line`
 * and `isRefused`, which the test switches between attempts.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { editAddress, getAddressList } from '@/api/addresses'
import type { UserAddress } from '@/api/addresses'
import { writeAddress } from './writing'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/addresses', () => ({ editAddress: vi.fn(), getAddressList: vi.fn() }))

test('an address whose answer was lost stays one for as long as its draft, however often the form is opened', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const rows: UserAddress[] = []
  // `weak` saves but loses the answer, then turns into `down`, where the list can't be read
  // either.
  let line: 'weak' | 'down' | 'fine' = 'weak'
  let isRefused = false
  vi.mocked(getAddressList).mockImplementation(async () => {
    if (line === 'down') throw '请求失败'
    return { status: 200, data: { list: [...rows] } }
  })
  vi.mocked(editAddress).mockImplementation(async (address) => {
    if (isRefused) throw { status: 400, message: '请填写正确的手机号' }
    const address_id = Number(address.address_id ?? rows.length + 1)
    // An address with an id overwrites its row; one without an id is appended.
    rows[address_id - 1] = { ...address, address_id } as UserAddress
    if (line === 'weak') {
      line = 'down'
      throw { unanswered: true, message: '' }
    }
    return { status: 200, data: { address_id } }
  })
  const write = async (detail: string, draft: string) => {
    // Turns a rejection into a value, so that it can be compared and isn't unhandled while the
    // timers run.
    const end = writeAddress()({ detail } as UserAddress, draft).catch((error: unknown) => error)
    await vi.advanceTimersByTimeAsync(20_000)
    return end
  }
  const there = () => rows.map(({ detail }) => detail)

  expect(await write('良睦路', 'one')).toMatchObject({ unknown: true })
  line = 'fine'
  isRefused = true
  expect(await write('良睦路 1399 号', 'one')).toMatchObject({ status: 400 })
  isRefused = false
  // The refused change is sent again for row 1, so no second row appears.
  expect(await write('良睦路 1399 号', 'one')).toMatchObject({ address_id: 1 })
  expect(there()).toEqual(['良睦路 1399 号'])

  line = 'weak'
  await write('文三路', 'another')
  line = 'fine'
  // The content is the same, so the draft still matches after 300 seconds.
  vi.advanceTimersByTime(300_000)
  await write('文三路', 'another')
  expect(there()).toEqual(['良睦路 1399 号', '文三路'])

  line = 'weak'
  await write('余杭塘路', 'third')
  line = 'fine'
  // Here the content differs after the same time, so a second record is expected.
  vi.advanceTimersByTime(300_000)
  await write('莫干山路', 'third')
  expect(there()).toEqual(['良睦路 1399 号', '文三路', '余杭塘路', '莫干山路'])
})
