import { computed, reactive, ref, shallowRef } from 'vue'
import { getContactDetail, getContactTagList, saveContactTags } from '@/api/contacts'
import type { ContactTag, SavedContact } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { getProfileTagEdit, saveProfileTags } from '@/api/profile'
import { toast } from '@/platform/feedback'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import type { ApiEnvelope } from '@/session/request'
import { DEFAULT_LIMITS, readContactOffer, readProfileOffer } from './offer'
import type { TagCategory, TagOffer } from './offer'
import { DEFAULT_TAG_COLOR, keyOf, opensChildren, readTags, withoutBlanks } from './tag'
import type { ProfileTag } from './tag'

export const LONGEST_TAG = 12

interface SavedTags {
  tags: ProfileTag[]
  reply: ApiEnvelope
  /** The contact whose tags were saved. */
  contact?: SavedContact
}

export interface TagEditorProps {
  /** Edits the tags of the user's own profile, or those of a contact. */
  mode?: 'profile' | 'contact'
  contactUid?: Id
}

export function useTagEditor(props: TagEditorProps) {
  const offer = shallowRef<TagOffer>({ categories: [], selected: [], color: DEFAULT_TAG_COLOR, ...DEFAULT_LIMITS })
  const selected = ref<ProfileTag[]>([])
  /** The open first-level tag of each category. */
  const branches = ref<Record<string, string | undefined>>({})
  const text = ref('')
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** Whether the current tags are loaded. Otherwise saving would overwrite them. */
  let isKnown = false
  const guard = useStaleGuard()

  const isContact = () => props.mode === 'contact'
  const ownSource = () => isContact() ? 3 : 2
  const isSelected = (tag: ProfileTag) => selected.value.some(other => keyOf(other) === keyOf(tag))
  const isCustom = ({ tag_id, tag_source }: ProfileTag) => tag_id <= 0 || tag_source === ownSource()

  /** Shows the given tags until the server's have loaded. */
  function start(tags: readonly ContactTag[]) {
    selected.value = readTags(tags).slice(0, DEFAULT_LIMITS.maxCount)
    isKnown = selected.value.length > 0
    text.value = ''
    return load()
  }

  async function load() {
    const isWanted = guard.start()
    state.value = 'loading'
    try {
      const loadedOffer = await fetchOffer()
      if (!isWanted()) return
      offer.value = loadedOffer
      selected.value = loadedOffer.selected
      branches.value = Object.fromEntries(loadedOffer.categories.map(({ key, tags }) => [key, firstBranch(tags)]))
      isKnown = true
      state.value = 'ready'
    } catch (error) {
      if (!isWanted() && !isLoginFailure(error)) return
      state.value = 'failed'
      toast((error as RequestError).message || '标签数据获取失败')
    }
  }

  async function fetchOffer() {
    const contact_uid = props.contactUid || undefined
    if (!isContact()) return readProfileOffer((await getProfileTagEdit({ page: 1, limit: 8, contact_uid })).data)
    const [list, detail] = await Promise.all([getContactTagList(), contact_uid ? getContactDetail(contact_uid) : undefined])
    return readContactOffer(list.data, detail?.data)
  }

  function firstBranch(tags: ProfileTag[]) {
    const branch = tags.find(({ children }) => children.some(isSelected)) ?? tags.find(opensChildren)
    return branch && keyOf(branch)
  }

  function tap(tag: ProfileTag, category?: TagCategory) {
    if (opensChildren(tag)) {
      if (category) branches.value[category.key] = keyOf(tag)
    } else if (isSelected(tag)) remove(tag)
    else add(tag)
  }

  function add(tag: ProfileTag) {
    const isFull = selected.value.length >= offer.value.maxCount
    if (isFull) toast(`最多选择${offer.value.maxCount}个标签`)
    else selected.value.push(tag)
    return !isFull
  }

  function remove(tag: ProfileTag) {
    selected.value = selected.value.filter(other => keyOf(other) !== keyOf(tag))
  }

  /** Adds the typed tag. If it already exists in any case, that tag is selected instead. */
  function addTyped() {
    const name = withoutBlanks(text.value)
    const { categories, color, maxCustom } = offer.value
    const offered = categories.flatMap(({ tags }) => tags.flatMap(tag => opensChildren(tag) ? tag.children : tag))
    const existing = [...selected.value, ...offered].find(tag => tag.tag_name.toLowerCase() === name.toLowerCase())
    if (!name) toast('请输入标签')
    else if (name.length > LONGEST_TAG) toast(`标签最多${LONGEST_TAG}个字`)
    else if (existing && isSelected(existing)) {
      toast(`已选择“${existing.tag_name}”`)
      text.value = ''
    } else if (!existing && selected.value.filter(isCustom).length >= maxCustom) toast(`最多添加${maxCustom}个自定义标签`)
    else if (add(existing ?? { tag_id: 0, tag_name: name, color, tag_source: ownSource(), is_leaf: true, children: [] })) text.value = ''
  }

  const saveTask = useTask(async (done: (saved: SavedTags) => void) => {
    if (!isKnown) throw new Error('标签数据获取失败')
    const tags = selected.value
    const { reply, saved, contact } = await (isContact() ? saveForContact(tags) : saveForProfile(tags))
    done({ tags: saved ? readTags(saved) : tags, reply, contact })
    toast(reply.message || '保存成功', 'success')
  }, '保存失败')

  async function saveForContact(tags: ProfileTag[]): Promise<Saved> {
    if (!props.contactUid) throw new Error('联系人不存在')
    const reply = await saveContactTags({
      contact_uid: props.contactUid,
      tag_ids: tags.filter(({ tag_id }) => tag_id > 0).map(({ tag_id }) => tag_id),
      custom_tags: tags.filter(({ tag_id }) => tag_id <= 0).map(({ tag_name, color }) => ({ tag_name, color })),
    })
    return { reply, saved: reply.data?.tags, contact: reply.data }
  }

  return reactive({
    offer,
    selected,
    branches,
    text,
    state,
    isSelected,
    start,
    load,
    tap,
    remove,
    addTyped,
    saving: computed(() => saveTask.running),
    save: saveTask.run,
  })
}

interface Saved {
  reply: ApiEnvelope
  /** Missing when the server doesn't return the tags. */
  saved?: ContactTag[]
  contact?: SavedContact
}

async function saveForProfile(tags: ProfileTag[]): Promise<Saved> {
  const reply = await saveProfileTags({ tags: tags.map(({ tag_id, tag_name, color }) => tag_id > 0 ? { tag_id } : { name: tag_name, color }) })
  return { reply, saved: reply.data.length ? reply.data : undefined }
}
