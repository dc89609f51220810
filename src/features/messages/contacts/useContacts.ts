import { reactive, ref, shallowRef, watch } from 'vue'
import { getContactList } from '@/api/contacts'
import type { ContactTag } from '@/api/contacts'
import { readContact } from '@/domain/people/contact'
import { removeDuplicateTags } from '@/domain/tags/tag'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { usePagedList } from '@/screen/usePagedList'
import type { Option } from '@/ui/option'

const ALL_TAGS: Option<number> = { value: 0, label: '全部' }

/** "全部" and the tags that the user has given to contacts. */
const toTagOptions = (tags: readonly ContactTag[]): Option<number>[] => [
  ALL_TAGS,
  ...removeDuplicateTags(tags)
    .map(({ tag_id, tag_name: label }) => ({ value: Number(tag_id), label }))
    .filter(({ value }) => value),
]

/** The user's contacts. The server filters them by name, tag and rating. */
export function useContacts() {
  const keyword = ref('')
  const tagId = ref(ALL_TAGS.value)
  const minStars = ref(0)
  const tagOptions = shallowRef([ALL_TAGS])

  const list = usePagedList(
    async () => {
      const { data } = await getContactList({
        tag_id: tagId.value || undefined,
        keyword: keyword.value.trim() || undefined,
        reliability_score: minStars.value || undefined,
      })
      return { list: data.list.map(readContact).filter(({ uid }) => uid), extra: data.filter_tags }
    },
    {
      key: ({ uid }) => uid,
      limit: Infinity, // the server returns all contacts at once
      onReturn: 'always', // names and tags are changed on other pages
    },
  )

  watch(
    () => list.extra,
    tags => {
      if (!tags) return
      const options = toTagOptions(tags)
      // The chosen tag stays, also if no contact has it any more. Otherwise nobody would see why the list is empty.
      const chosenOption = tagOptions.value.find(
        ({ value }) => value === tagId.value && !options.some(option => option.value === value),
      )
      tagOptions.value = chosenOption ? [...options, chosenOption] : options
    },
  )

  const debouncedSearch = useDebouncedSearch(keyword, () => list.reset(), 250)
  watch([tagId, minStars], debouncedSearch.searchNow)

  return reactive({
    keyword,
    tagId,
    tagOptions,
    minStars,
    list,
    search: debouncedSearch.searchNow,
    isFiltered: () => Boolean(keyword.value.trim() || tagId.value || minStars.value),
  })
}
