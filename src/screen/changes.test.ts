import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { announceChange, announceRemoval, changeById, useChanges } from './changes'

interface Post { id: number, liked: boolean }

declare module './changes' {
  interface ChangingRecords { testPost: Post }
}

test('announced changes apply to loaded items, and to replies that were requested before', () => {
  effectScope().run(() => {
    let items: readonly Post[] = [{ id: 1, liked: false }, { id: 2, liked: false }]
    const changes = useChanges<Post>({ testPost: changeById('id') }, (change) => { items = change(items) })
    const applyMissedChanges = changes.trackLoad()
    announceChange('testPost', '2', { liked: true }) // ids may be numbers or texts
    expect(items).toEqual([{ id: 1, liked: false }, { id: 2, liked: true }])
    announceRemoval('testPost', 1)
    expect(items).toEqual([{ id: 2, liked: true }])
    expect(applyMissedChanges([{ id: 1, liked: false }, { id: 2, liked: false }])).toEqual([{ id: 2, liked: true }])
  })
})
