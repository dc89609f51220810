import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { useAppStore } from '@/session/store'
import { announceChange, announceRemoval, changeById, loadAndAnnounce, useChanges } from './changes'
import { optimisticToggle } from './optimisticToggle'

interface Post {
  id: number
  liked: boolean
}

declare module './changes' {
  interface ChangingRecords {
    testPost: Post
  }
}

test('announced changes apply to loaded items, and to replies that were requested before', () => {
  effectScope().run(() => {
    let items: readonly Post[] = [
      { id: 1, liked: false },
      { id: 2, liked: false },
    ]
    const changes = useChanges<Post>({ testPost: changeById('id') }, change => {
      items = change(items)
    })
    const applyMissedChanges = changes.trackLoad()
    announceChange('testPost', '2', { liked: true }) // ids may be numbers or texts
    expect(items).toEqual([
      { id: 1, liked: false },
      { id: 2, liked: true },
    ])
    announceRemoval('testPost', 1)
    expect(items).toEqual([{ id: 2, liked: true }])
    expect(
      applyMissedChanges([
        { id: 1, liked: false },
        { id: 2, liked: false },
      ]),
    ).toEqual([{ id: 2, liked: true }])
  })
})

test("a loaded record updates the lists, but doesn't undo a change that was made meanwhile", async () => {
  const scope = effectScope()
  let items: readonly Post[] = [{ id: 1, liked: false }]
  scope.run(() =>
    useChanges<Post>({ testPost: changeById('id') }, change => {
      items = change(items)
    }),
  )
  const load = (reply: Partial<Post>, meanwhile = () => {}) =>
    loadAndAnnounce(
      'testPost',
      1,
      async () => {
        meanwhile()
        return reply
      },
      record => record,
    )
  await load({ liked: true })
  expect(items).toEqual([{ id: 1, liked: true }])
  await load({ liked: true }, () => announceChange('testPost', 1, { liked: false }))
  expect(items).toEqual([{ id: 1, liked: false }])

  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'a', time: 3600 })
  const like = (liked: boolean) => () => announceChange('testPost', 1, { liked })
  // Still on its way.
  void optimisticToggle('testPost 1', { apply: like(true), rollback: like(false), send: () => new Promise(() => {}) })
  await load({ liked: false })
  expect(items).toEqual([{ id: 1, liked: true }])
  scope.stop()
})
