import { computed, ref, shallowRef } from 'vue'
import { createGroupTag, getGroupTagList } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { firstNonEmptyText, firstSet, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { toast } from '@/platform/feedback'
import { useTask } from '@/screen/useTask'
import { createOperation } from '@/session/operation'

const MOST = 4
const FULL = `最多添加${MOST}个标签`
/** Of every tag that somebody makes up. */
const COLOR = '#2f80ed'

interface ChosenTag {
  /** Missing for an old tag that the server knows by its name alone. It can't be sent. */
  id?: Id
  name: string
}

interface KnownTag extends ChosenTag {
  /** Offered to everybody. */
  isDefault?: boolean
}

const nameFields = ['tag_name', 'name', 'title', 'label', 'tag']

function readTag(tag: unknown): KnownTag[] {
  const id = isRecord(tag) ? firstSet(...valuesOf(tag, 'tag_id'), tag.id, tag.value) : undefined
  const name = isRecord(tag) ? firstNonEmptyText(...valuesOf(tag, ...nameFields), id) : firstNonEmptyText(tag)
  const type = isRecord(tag) ? tag.tag_taype ?? tag.tag_type : undefined
  return name ? [{ id, name, isDefault: Number(type) === 1 }] : []
}

const listIn = (data: unknown) =>
  [data, ...valuesOf(data, 'list', 'data', 'tags', 'items', 'rows', 'records')].find(Array.isArray) ?? []

const fetchTags = async () => listIn((await getGroupTagList()).data).flatMap(readTag)

const creation = createOperation('group_tag', {
  async send(tag_name: string) {
    const { data } = await createGroupTag({ tag_name, color: COLOR })
    return firstSet(data, ...[data, recordOf(data, 'tag')].flatMap(record => [...valuesOf(record, 'tag_id'), ...valuesOf(record, 'id')]))
  },
  find: async name => (await fetchTags()).find(tag => tag.name === name)?.id,
  about: String,
})

/** The tags of a group: some of those that are offered, and own ones. */
export function useGroupTags() {
  const known = shallowRef<KnownTag[]>([])
  const chosen = ref<ChosenTag[]>([])
  const typed = ref('')

  /** Without the list only own tags can be added. */
  const whenKnown = fetchTags().then(
    (tags) => { known.value = tags },
    error => console.warn('[groups] no tags are offered', error),
  )

  const offered = computed(() => known.value.filter(tag => tag.isDefault))

  function toggle(tag: ChosenTag) {
    const others = chosen.value.filter(({ name }) => name !== tag.name)
    if (others.length < chosen.value.length) chosen.value = others
    else if (others.length >= MOST) toast(FULL)
    else chosen.value.push({ id: tag.id, name: tag.name })
  }

  /** Takes over what a group's record has, by the names and ids that are known now. */
  function put(tags: unknown) {
    const texts = typeof tags === 'string' ? tags.split(',') : tags
    chosen.value = (Array.isArray(texts) ? texts : []).flatMap(readTag).map((tag) => {
      const same = known.value.find(({ id }) => tag.id !== undefined && String(id) === String(tag.id)) ?? known.value.find(({ id, name }) => name === tag.name || String(id) === tag.name)
      return same ? { id: same.id, name: same.name } : { id: tag.id, name: tag.name }
    }).filter(({ name }, place, all) => all.findIndex(other => other.name === name) === place).slice(0, MOST)
  }

  /** Adds what stands in the field. Answers whether the form can go on. */
  const add = useTask(async () => {
    const tag_name = typed.value.trim()
    if (!tag_name) throw new Error('请输入标签内容')
    if (chosen.value.length >= MOST) throw new Error(FULL)
    if (chosen.value.some(({ name }) => name === tag_name)) throw new Error('该标签已存在')
    const id = await creation.run(tag_name)
    if (!id) throw new Error('标签创建失败')
    chosen.value.push({ id, name: tag_name })
    typed.value = ''
  }, '标签创建失败')

  return {
    offered,
    chosen,
    typed,
    left: computed(() => MOST - chosen.value.length),
    whenKnown,
    toggle,
    put,
    add,
    ids: () => chosen.value.flatMap(({ id }) => id ?? []),
  }
}
