import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { editAddress, getAddressList } from '@/api/addresses'
import type { UserAddress } from '@/api/addresses'
import { RETRY_WINDOW } from '@/session/createAttemptLog'
import { useCreateAddress } from './createRecords'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/addresses', () => ({ editAddress: vi.fn(), getAddressList: vi.fn() }))

test('after a lost reply, submitting again changes the saved address; after five minutes, other content creates a new one', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const rows: UserAddress[] = []
  /** `losesReply`: the next address is saved, but the reply gets lost, and then the server is offline. */
  let connection: 'losesReply' | 'offline' | 'online' = 'losesReply'
  let isRefused = false
  vi.mocked(getAddressList).mockImplementation(async () => {
    if (connection === 'offline') throw '请求失败'
    return { status: 200, data: { list: [...rows] } }
  })
  vi.mocked(editAddress).mockImplementation(async address => {
    if (isRefused) throw { status: 400, message: '请填写正确的手机号' }
    const address_id = Number(address.address_id ?? rows.length + 1)
    rows[address_id - 1] = { ...address, address_id } as UserAddress
    if (connection === 'losesReply') {
      connection = 'offline'
      throw { unanswered: true, message: '' }
    }
    return { status: 200, data: { address_id } }
  })
  const submit = async (detail: string, draftId: string) => {
    const result = useCreateAddress()({ detail } as UserAddress, draftId).catch((error: unknown) => error)
    await vi.advanceTimersByTimeAsync(20_000) // longer than the search for the address after a lost reply
    return result
  }
  const getSavedDetails = () => rows.map(({ detail }) => detail)

  expect(await submit('良睦路', 'one')).toMatchObject({ unknown: true })
  connection = 'online'
  isRefused = true
  expect(await submit('良睦路 1399 号', 'one')).toMatchObject({ status: 400 })
  isRefused = false
  expect(await submit('良睦路 1399 号', 'one')).toMatchObject({ address_id: 1 })
  expect(getSavedDetails()).toEqual(['良睦路 1399 号'])

  // After five minutes, the same content is still the same address.
  connection = 'losesReply'
  await submit('文三路', 'another')
  connection = 'online'
  vi.advanceTimersByTime(RETRY_WINDOW)
  await submit('文三路', 'another')
  expect(getSavedDetails()).toEqual(['良睦路 1399 号', '文三路'])

  // Different content is then a new one.
  connection = 'losesReply'
  await submit('余杭塘路', 'third')
  connection = 'online'
  vi.advanceTimersByTime(RETRY_WINDOW)
  await submit('莫干山路', 'third')
  expect(getSavedDetails()).toEqual(['良睦路 1399 号', '文三路', '余杭塘路', '莫干山路'])
})
