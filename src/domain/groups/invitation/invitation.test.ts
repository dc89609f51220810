import { expect, test, vi } from 'vitest'
import { createInvitationPictureCache } from './createInvitationPictureCache'
import type { Invitation, InvitationPicture } from './drawInvitation'
import { createGroupInviteCardTitleLayout, createGroupInvitePartnerBarLayout } from './layout'

/** Every character is as wide as its font size. */
const measureText = (text: string, size: number) => [...text].length * size

test.each([
  // groupName, drawn text, fontSize, badgeX
  ['算力', '算力', 36, 217],
  ['华东算力现货交流群一二三四', '华东算力现货交流群一二三四', 32, 561],
  ['华东算力现货交流群一二三四五六七八九', '华东算力现货交流群一二三四五六…', 26, 561],
  [' ', '群聊', 36, 217],
])('the name %s is drawn as %s', (groupName, text, fontSize, badgeX) => {
  expect(createGroupInviteCardTitleLayout({ groupName, measureText })).toMatchObject({ text, fontSize, badgeX })
})

test.each([
  // avatarCount, memberCount, position of the text, text
  [0, 128.9, 54, '128位行业伙伴已加入'],
  [2, null, 153, '0位行业伙伴已加入'],
  [9, 128, 215, '128位行业伙伴已加入'],
])('lays out %i avatars and %j members', (avatarCount, memberCount, x, text) => {
  const bar = createGroupInvitePartnerBarLayout({ avatarCount, memberCount, measureText })
  expect(bar.label).toMatchObject({ x, text })
  expect(bar.arrow.x).toBeLessThanOrEqual(493) // further right, it would leave the bar
})

test('draws a picture once, again after the group has changed, and rejects one that was outdated before it was finished', async () => {
  let group: Invitation = { groupId: 7, groupNumber: '88', groupName: '算力群', memberCount: 35, avatars: [] }
  const finishDrawing: (() => void)[] = []
  const draw = vi.fn(
    (invitation: Invitation) =>
      new Promise<InvitationPicture>(resolve =>
        finishDrawing.push(() => resolve({ full: new File([], invitation.groupName) } as InvitationPicture)),
      ),
  )
  const getPicture = createInvitationPictureCache(async () => group, draw)

  const [first, second] = [getPicture(), getPicture()]
  await expect.poll(() => finishDrawing.length).toBe(1)
  finishDrawing[0]!()
  expect(await first).toBe(await second)
  expect(await getPicture()).toBe(await first)

  group = { ...group, groupName: '算力拼单群' }
  const outdated = getPicture()
  await expect.poll(() => finishDrawing.length).toBe(2)
  group = { ...group, memberCount: 36 } // the group changes during drawing
  const current = getPicture()
  finishDrawing[1]!()
  await expect(outdated).rejects.toThrow('群资料已更新')
  await expect.poll(() => finishDrawing.length).toBe(3)
  finishDrawing[2]!()
  expect((await current).full.name).toBe('算力拼单群')
  expect(draw).toHaveBeenCalledTimes(3)
})
