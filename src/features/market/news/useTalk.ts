import { computed, reactive, ref, shallowRef } from 'vue'
import type { MarketCommentPage } from '@/api/news'
import type { Id, Operation, Paging } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { useMarketTask } from '@/domain/market/useMarketTask'
import { readNumber } from '@/domain/readNumber'
import { toast } from '@/platform/feedback'
import { announceChange, changeById, useChanges } from '@/screen/changes'
import type { Follows } from '@/screen/changes'
import { usePagedList } from '@/screen/usePagedList'
import { createOperation } from '@/session/operation'
import { readTalk, toThreads, whomItAnswers } from './talk'
import type { Said } from './talk'
import { useLikes } from './useLikes'

declare module '@/screen/changes' {
  interface ChangingRecords {
    said: Pick<Said, 'liked' | 'likes'>
  }
}

interface Calls {
  fetch: (paging: Paging) => Promise<{ data: MarketCommentPage }>
  create: (comment: { parent_id: Id, content: string } & Operation) => Promise<{ data: unknown }>
  like: (id: Id) => Promise<unknown>
  unlike: (id: Id) => Promise<unknown>
}

let lastNew = 0

/** What people say about one thing. `about` tells it from others. */
export function useTalk(about: string, { fetch, create, ...ways }: Calls) {
  const follows: Follows<Said> = { said: changeById('key') }
  /** What was said here since the list came, with what the server told of the others then. */
  const newer = shallowRef<readonly Said[]>([])
  useChanges<Said>(follows, (change) => { newer.value = change(newer.value) })

  /** How many comments there are, and how many of them are here. */
  const total = ref(0)
  const arrived = ref(0)
  function read(data: unknown) {
    const { list, total: all, count }: Fields = isRecord(data) ? data : {}
    const rows = Array.isArray(list) ? list : []
    total.value = readNumber(all || count) || rows.length
    return rows
  }

  const list = usePagedList<Said>(async (page, limit) => {
    const rows = read((await fetch({ page, limit })).data)
    arrived.value = rows.length + (page > 1 ? arrived.value : 0)
    if (page === 1) newer.value = []
    return readTalk(about, rows)
  }, { key: ({ key }) => key, follows })

  const threads = computed(() => {
    const known = new Set(newer.value.map(({ key }) => key))
    return toThreads([...newer.value, ...list.items.filter(({ key }) => !known.has(key))])
  })

  const draft = ref('')
  /** Who is being answered, and the comment at the head of that. */
  const answered = shallowRef<{ said: Said, above: Said }>()
  /** The comments whose further replies are shown, by their keys. */
  const opened = reactive(new Set<string>())

  const once = createOperation()
  const send = useMarketTask(async (content: string) => {
    const { said, above } = answered.value ?? {}
    const { data } = await once(create, { parent_id: said?.id ?? 0, content })
    const answer = isRecord(data) ? data : {}
    const told = Array.isArray(answer.list) ? readTalk(about, read(answer)) : undefined
    if (told) newer.value = told
    if (!above) arrived.value += 1

    // The newest comments don't tell of a reply to an older one.
    if (told && (!above || told.some(({ key }) => key === above.key))) {
      if (above) opened.add(above.key)
    } else {
      const id = String(answer.id ?? '')
      const own = { id, key: `${about} ${id || `new ${++lastNew}`}`, uid: '', parentId: above?.id ?? '', name: '我', text: content, time: '刚刚', likes: 0, liked: false }
      newer.value = [{ ...own, answers: said && whomItAnswers(said, above) }, ...newer.value]
      if (!above) total.value += 1
    }
    draft.value = ''
    answered.value = undefined
    toast('评论已发送')
  }, '评论发送失败')

  const toggleLike = useLikes<Said>(ways, ({ key }, now) => announceChange('said', key, now))
  function isKnown({ id }: Said) {
    if (!id) toast('评论刚刚发出，请稍后再试')
    return Boolean(id)
  }

  return reactive({
    list,
    threads,
    total,
    hasMore: computed(() => !list.finished && arrived.value < total.value),
    draft,
    answered,
    opened,
    send,
    like: (said: Said) => { if (isKnown(said)) toggleLike(said) },
    answer: (said: Said, above: Said) => { if (isKnown(said)) answered.value = { said, above } },
    answerNobody: () => { answered.value = undefined },
  })
}

export type Talk = ReturnType<typeof useTalk>
