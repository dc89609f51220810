import { computed, toRefs } from 'vue'
import { createGroupTag, getGroupTagList } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { findRows, firstNonEmptyText, firstSet, isRecord, recordOf, valuesOf } from '@/domain/fields'
import { toast } from '@/platform/feedback'
import { useLoad } from '@/screen/useLoad'
import { useTask } from '@/screen/useTask'

const MOST = 4
const FULL = `最多添加${MOST}个标签`
/** Of every tag that somebody makes up. */
const COLOR = '#2f80ed'

export interface ChosenTag {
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

/** Until they are there only own tags can be added. */
export const useKnownTags = () => useLoad(async () => {
  const { data } = await getGroupTagList()
  return { data: findRows(data, 'list', 'tags', 'items', 'rows', 'records').flatMap(readTag) }
}, { lazy: true })

/** What a group's record has, by the names and ids that are known now. */
export function readChosen(tags: unknown, known: readonly KnownTag[]): ChosenTag[] {
  const texts = typeof tags === 'string' ? tags.split(/[,，]/) : tags
  return (Array.isArray(texts) ? texts : []).flatMap(readTag).map((tag) => {
    const { id, name } = known.find(({ id }) => tag.id !== undefined && String(id) === String(tag.id)) ?? known.find(({ id, name }) => name === tag.name || String(id) === tag.name) ?? tag
    return { id, name }
  }).filter(({ name }, place, all) => all.findIndex(other => other.name === name) === place).slice(0, MOST)
}

async function create(tag_name: string) {
  const { data } = await createGroupTag({ tag_name, color: COLOR })
  return firstSet(data, ...[data, recordOf(data, 'tag')].flatMap(record => [...valuesOf(record, 'tag_id'), ...valuesOf(record, 'id')]))
}

interface TagFields {
  tags: ChosenTag[]
  /** What is typed for a new one. */
  ownTag: string
}

/** The tags in the form of a group: some of those that are offered, and own ones. */
export function useGroupTags(fields: TagFields, known: ReturnType<typeof useKnownTags>) {
  const offered = computed(() => known.data?.filter(tag => tag.isDefault) ?? [])
  const { tags: chosen, ownTag: typed } = toRefs(fields)

  function toggle({ id, name }: ChosenTag) {
    const others = chosen.value.filter(tag => tag.name !== name)
    if (others.length === MOST) toast(FULL)
    else chosen.value = others.length < chosen.value.length ? others : [...others, { id, name }]
  }

  /** Adds what stands in the field. Answers whether the form can go on. */
  const add = useTask(async () => {
    const name = typed.value.trim()
    if (!name) throw new Error('请输入标签内容')
    if (chosen.value.length >= MOST) throw new Error(FULL)
    if (chosen.value.some(tag => tag.name === name)) throw new Error('该标签已存在')
    const id = await create(name)
    if (!id) throw new Error('标签创建失败')
    chosen.value = [...chosen.value, { id, name }]
    typed.value = ''
  }, '标签创建失败')

  return { offered, chosen, typed, left: computed(() => MOST - chosen.value.length), toggle, add }
}
