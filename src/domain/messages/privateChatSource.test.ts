import { expect, test } from 'vitest'
import { getChatSourceQuery, resolvePrivateChatSource } from './privateChatSource'

test.each([
  [
    { chat_source: 'group_profile', source_group_id: '9' },
    { type: 'group_profile', group_id: 9 },
  ],
  [
    { chat_source: 'group_profile', group_id: '9' },
    { type: 'group_profile', group_id: 9 },
  ],
  [{ chat_source: { type: 'group_profile', group_id: 9 } }, { type: 'group_profile', group_id: 9 }],
  [{ chat_source: 'group_profile', source_group_id: 'abc' }, undefined],
  [{ chat_source: 'group_profile', source_group_id: '0' }, undefined],
  [{ chat_source: 'user_profile' }, { type: 'user_profile' }],
  [{ chat_source: 'somewhere' }, undefined],
  [{}, undefined],
])('reads %j as %j, also after writing it into a query', (query, source) => {
  expect(resolvePrivateChatSource(query)).toEqual(source)
  // `true`: an unknown source counts as a user's profile.
  expect(resolvePrivateChatSource(query, true)).toEqual(source ?? { type: 'user_profile' })
  expect(resolvePrivateChatSource(getChatSourceQuery(source as never))).toEqual(source)
})
