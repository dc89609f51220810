import { computed, reactive, ref, shallowRef } from 'vue'
import type { ContactTag, SavedContact } from '@/api/contacts'
import type { Id } from '@/api/parameters'
import { toast } from '@/platform/feedback'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import type { ApiEnvelope } from '@/session/request'
import { DEFAULT_TAG_COLOR, getTagKey, opensChildren, readTags, removeWhitespace } from './tag'
import type { ProfileTag } from './tag'
import { DEFAULT_LIMITS } from './tagOptions'
import type { TagCategory, TagOptions } from './tagOptions'
import { createContactTagRequests, profileTagRequests } from './tagRequests'

export const MAX_TAG_LENGTH = 12

interface EditedTags {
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

/** Loads the available tags, and selects, adds and saves them. */
export function useTagEditor(props: TagEditorProps) {
  const options = shallowRef<TagOptions>({ categories: [], selected: [], color: DEFAULT_TAG_COLOR, ...DEFAULT_LIMITS })
  const selected = ref<ProfileTag[]>([])
  /** Key of the tag whose children are visible, for each category. */
  const expandedTags = ref<Record<string, string | undefined>>({})
  const text = ref('')
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** The current tags are loaded, or were given to `startEditing`. Before that, saving could delete them. */
  let hasCurrentTags = false
  /** Names of the tags that the user has selected or deselected. */
  const changedNames = new Set<string>()
  const guard = useStaleGuard()

  const requests = computed(() =>
    props.mode === 'contact' ? createContactTagRequests(props.contactUid) : profileTagRequests,
  )
  const isSelected = (tag: ProfileTag) => selected.value.some(other => getTagKey(other) === getTagKey(tag))
  const isCustom = ({ tag_id, tag_source }: ProfileTag) => tag_id <= 0 || tag_source === requests.value.customTagSource

  /** Shows the given tags until the server's have loaded. */
  function startEditing(tags: readonly ContactTag[]) {
    selected.value = readTags(tags).slice(0, DEFAULT_LIMITS.maxCount)
    hasCurrentTags = selected.value.length > 0
    changedNames.clear()
    text.value = ''
    return load()
  }

  async function load() {
    const isCurrent = guard.start()
    state.value = 'loading'
    try {
      const loadedOptions = await requests.value.fetchOptions()
      if (!isCurrent()) return
      options.value = loadedOptions
      selected.value = loadedOptions.selected
      expandedTags.value = Object.fromEntries(
        loadedOptions.categories.map(({ key, tags }) => [key, findExpandedTag(tags)]),
      )
      hasCurrentTags = true
      state.value = 'ready'
    } catch (error) {
      // An expired login makes the request stale, too, but has to be shown.
      if (!isCurrent() && !isLoginFailure(error)) return
      state.value = 'failed'
      toast((error as RequestError).message || '标签数据获取失败')
    }
  }

  /** The tag whose children are visible at first: the one with a selected child, otherwise the first one. */
  function findExpandedTag(tags: ProfileTag[]) {
    const tag = tags.find(({ children }) => children.some(isSelected)) ?? tags.find(opensChildren)
    return tag && getTagKey(tag)
  }

  /**
   * Selects or deselects a tag. A tag with children is opened instead; it closes when another one opens. `category` is
   * missing for custom tags and children, which can't be opened.
   */
  function toggleTag(tag: ProfileTag, category?: TagCategory) {
    if (opensChildren(tag)) {
      if (category) expandedTags.value[category.key] = getTagKey(tag)
    } else if (isSelected(tag)) deselectTag(tag)
    else selectTag(tag)
  }

  const getTooManyTagsText = () => `最多选择${options.value.maxCount}个标签`

  /** Returns whether there was room for the tag. */
  function selectTag(tag: ProfileTag) {
    if (selected.value.length >= options.value.maxCount) {
      toast(getTooManyTagsText())
      return false
    }
    selected.value.push(tag)
    changedNames.add(tag.tag_name)
    return true
  }

  function deselectTag(tag: ProfileTag) {
    selected.value = selected.value.filter(other => getTagKey(other) !== getTagKey(tag))
    changedNames.add(tag.tag_name)
  }

  /** Adds the typed tag. If a tag with this name exists, that one is selected instead; case doesn't matter. */
  function addTypedTag() {
    const name = removeWhitespace(text.value)
    if (!name) return toast('请输入标签')
    if (name.length > MAX_TAG_LENGTH) return toast(`标签最多${MAX_TAG_LENGTH}个字`)

    const { categories, color, maxCustom } = options.value
    const availableTags = categories.flatMap(({ tags }) =>
      tags.flatMap(tag => (opensChildren(tag) ? tag.children : tag)),
    )
    const existingTag = [...selected.value, ...availableTags].find(
      tag => tag.tag_name.toLowerCase() === name.toLowerCase(),
    )
    if (existingTag && isSelected(existingTag)) {
      toast(`已选择“${existingTag.tag_name}”`)
      text.value = ''
      return
    }
    if (!existingTag && selected.value.filter(isCustom).length >= maxCustom)
      return toast(`最多添加${maxCustom}个自定义标签`)

    const { customTagSource } = requests.value
    const newTag = { tag_id: 0, tag_name: name, color, tag_source: customTagSource, is_leaf: true, children: [] }
    if (selectTag(existingTag ?? newTag)) text.value = ''
  }

  /** Applies changes that were made on another device meanwhile, except to tags that the user has changed here, too. */
  async function applyChangesFromElsewhere() {
    const savedTags = await requests.value.fetchSaved().catch(() => undefined)
    if (!savedTags) return // the selection is saved as it is
    const isIn = (tags: ProfileTag[], { tag_name }: ProfileTag) => tags.some(other => other.tag_name === tag_name)
    const isChangedHere = ({ tag_name }: ProfileTag) => changedNames.has(tag_name)
    const notRemovedElsewhere = selected.value.filter(tag => isChangedHere(tag) || isIn(savedTags, tag))
    const addedElsewhere = savedTags.filter(tag => !isChangedHere(tag) && !isIn(selected.value, tag))
    selected.value = [...notRemovedElsewhere, ...addedElsewhere]
    if (selected.value.length > options.value.maxCount) throw new Error(getTooManyTagsText())
  }

  const saveTask = useTask(async (onSaved: (saved: EditedTags) => void) => {
    if (!hasCurrentTags) throw new Error('标签数据获取失败')
    await applyChangesFromElsewhere()
    const tags = selected.value
    const { reply, savedTags, contact } = await requests.value.save(tags)
    onSaved({ tags: savedTags ? readTags(savedTags) : tags, reply, contact })
    toast(reply.message || '保存成功', 'success')
  }, '保存失败')

  return reactive({
    options,
    selected,
    expandedTags,
    text,
    state,
    isSelected,
    startEditing,
    load,
    toggleTag,
    deselectTag,
    addTypedTag,
    saving: computed(() => saveTask.running),
    save: saveTask.run,
  })
}
