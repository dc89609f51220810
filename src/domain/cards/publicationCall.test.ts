import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getUserSupplyV2ManagementList, publishGroupSupplyV2 } from '@/api/supply'
import { createEmptyForm } from './form'
import { publicationCall, toNewCard } from './publicationCall'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/api/supply', async original => ({
  ...(await original<object>()),
  getUserSupplyV2ManagementList: vi.fn(),
  publishGroupSupplyV2: vi.fn(),
}))

test("a `card_id` of 0 doesn't hide the new card's id", async () => {
  setActivePinia(createPinia())
  // The ids of earlier cards, without which a card can be published, too.
  vi.mocked(getUserSupplyV2ManagementList).mockRejectedValue('请求失败')
  vi.mocked(publishGroupSupplyV2).mockResolvedValue({ status: 200, data: { card_id: 0, id: 5 } as object })
  expect(await publicationCall.run(toNewCard('inquiry', createEmptyForm('inquiry'), 12))).toEqual({
    cardId: 5,
    groupId: 12,
  })
})
