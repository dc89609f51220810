import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { announceChange, announceRemoval, changeById, useChanges } from './changes'

interface Post { id: number, liked: boolean }

declare module './changes' {
  interface ChangingRecords { testPost: Post }
}

test('what is announced reaches what is held, and answers that were on their way', () => {
  effectScope().run(() => {
    let items: readonly Post[] = [{ id: 1, liked: false }, { id: 2, liked: false }]
    const changes = useChanges<Post>({ testPost: changeById('id') }, (change) => { items = change(items) })
    const upToDate = changes.begin()
    announceChange('testPost', '2', { liked: true })
    expect(items).toEqual([{ id: 1, liked: false }, { id: 2, liked: true }])
    announceRemoval('testPost', 1)
    expect(items).toEqual([{ id: 2, liked: true }])
    expect(upToDate([{ id: 1, liked: false }, { id: 2, liked: false }])).toEqual([{ id: 2, liked: true }])
  })
})
