import { reactive, ref, shallowRef, watch } from 'vue'
import { getContactList } from '@/api/contacts'
import type { ContactTag } from '@/api/contacts'
import { readContact } from '@/domain/people/contact'
import { distinctTags } from '@/domain/tags/tag'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { usePagedList } from '@/screen/usePagedList'
import type { Option } from '@/ui/option'

const ALL: Option<number> = { value: 0, label: '全部' }

/** "全部" and the tags that the user has given to contacts. */
const readFilterTags = (tags: readonly ContactTag[]): Option<number>[] =>
  [ALL, ...distinctTags(tags).flatMap(({ tag_id, tag_name: label }) => Number(tag_id) ? { value: Number(tag_id), label } : [])]

/** The user's contacts. The server filters them by name, tag and rating. */
export function useContacts() {
  const words = ref('')
  const tag = ref(ALL.value)
  const stars = ref(0)
  const tags = shallowRef([ALL])

  const list = usePagedList(async () => {
    const { data } = await getContactList({
      tag_id: tag.value || undefined,
      keyword: words.value.trim() || undefined,
      reliability_score: stars.value || undefined,
    })
    tags.value = readFilterTags(data.filter_tags)
    return data.list.map(readContact).filter(({ uid }) => uid)
  }, { key: ({ uid }) => uid, limit: Infinity, onReturn: 'always' }) // remarks and tags are changed on other pages

  const debouncedSearch = useDebouncedSearch(words, () => list.reset(), 250)
  watch([tag, stars], debouncedSearch.now)

  return reactive({
    words,
    tag,
    tags,
    stars,
    list,
    search: debouncedSearch.now,
    isNarrowed: () => Boolean(words.value.trim() || tag.value || stars.value),
  })
}
