import { computed, reactive, ref, toRefs } from 'vue'
import { createPlantApi, orderAssociatePlantApi, plantDetailApi, updatePlantApi } from '@/api/community'
import type { CommunityPost, CommunityPostForm, MentionedGoods } from '@/api/community'
import { readPost } from '@/domain/community/post'
import type { PostTopic } from '@/domain/community/post'
import { isRecord } from '@/domain/fields'
import { showLoading, toast } from '@/platform/feedback'
import { goBack, onPageShow, openPage, pages, replacePage, switchTab, topPage, usePage } from '@/platform/pages'
import { announceChange } from '@/screen/changes'
import { explainFailure } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { useDraft } from '@/screen/useDraft'
import { useTask } from '@/screen/useTask'
import { isLoginFailure } from '@/session/errors'
import { createOperation } from '@/session/operation'
import { personal } from '@/session/personalStore'
import { useAppStore } from '@/session/store'
import { useSwitches } from '@/session/switches'
import { usePhoneGate } from '../phone/usePhoneGate'
import { anyGround, generateTextImage } from './drawTextPicture'
import { forgetDraft, groupWasCleared, keptFilm, keptPictures, linkedGroupId, selectedGroup } from './handOver'
import type { LinkedGroup } from './handOver'

const MOST_PICTURES = 9

/** 1: pictures, 2: a film with a cover, 3: either. */
type MediaMode = 1 | 2 | 3

const idOfGoods = ({ spu, spu_id }: MentionedGoods) => spu?.spu_id ?? spu_id ?? 0
const welcome = ({ groupName }: LinkedGroup) => `欢迎加入群聊"${groupName}"`

function mediaMode(type: string | undefined, allowed: readonly unknown[]): MediaMode {
  if (type === 'photo' || type === 'text') return 1
  if (type === 'video' || allowed.length > 1) return 3
  return allowed.length === 0 || Number(allowed[0]) === 1 ? 1 : 2
}

/** A post that is being written, or written anew. */
export function usePostEditor() {
  const page = usePage<'/pages/plantGrass/plant_release/index'>()
  const { query } = page
  const store = useAppStore()
  const switches = useSwitches('community_app_switch')
  const gate = usePhoneGate('community_auth')
  const current = useCurrent()
  const ordered = useCurrent()

  const isText = query.type === 'text'
  const form = reactive({
    title: '',
    text: '',
    pictures: [] as string[],
    film: '',
    goods: [] as MentionedGoods[],
    topics: [] as PostTopic[],
  })
  const group = ref<LinkedGroup>()
  /** It came with the page, or with the post. */
  const isGroupFixed = ref(false)
  const ground = anyGround()

  const { title, text, topics, pictures, film, goods } = toRefs(form)
  // The goods of an order come by themselves.
  const written = reactive({ title, text, topics, pictures, film, group, ...!query.order_id && { goods } })
  // Changing an old post doesn't cost anybody the new one that they had begun.
  const draft = useDraft(query.id ? 'post_edit' : 'post_draft', query.id ?? query.group_id ?? query.order_id ?? query.type ?? '', written, { waits: true })

  // What the page begins with

  const edited = ref<CommunityPost>()
  const loading = ref(Boolean(query.id))
  const problem = ref('')
  async function loadEdited() {
    const wanted = current.begin()
    loading.value = true
    problem.value = ''
    try {
      const { data } = await plantDetailApi(query.id!)
      if (!wanted()) return
      if (!data) throw new Error('内容不存在，可能被删除了哦~')
      edited.value = data
      const { title, text, pictures, film, goods, topics, group: linked } = readPost(data)
      Object.assign(form, { title, text, film, pictures: [...pictures], goods: [...goods], topics: [...topics] })
      if (linked) link({ groupName: linked.name, groupId: linked.id }, true)
      draft.begin()
    } catch (error) {
      if (wanted()) problem.value = await explainFailure(error)
    }
    loading.value = false
  }

  function restoreDraft() {
    const pictures = keptPictures.get()
    const addresses = Array.isArray(pictures) ? pictures.map(String) : []
    const mode = mediaMode(query.type, switches.community_app_switch)
    form.pictures = mode === 2 ? addresses.slice(0, 1) : addresses.slice(0, MOST_PICTURES)
    if (mode > 1) form.film = String(keptFilm.get() ?? '')
  }

  async function loadOrderedGoods(orderId: string) {
    const wanted = ordered.begin()
    try {
      const { data } = await orderAssociatePlantApi(orderId)
      if (wanted()) form.goods = Array.isArray(data) ? data : []
    } catch (error) {
      if (wanted()) toast(await explainFailure(error))
    }
  }

  // The group

  function link(chosen: LinkedGroup, fixed = false) {
    group.value = chosen
    isGroupFixed.value = fixed
  }

  async function welcomeMembers(linked: LinkedGroup) {
    const wanted = current.begin()
    const done = showLoading('生成欢迎图片中')
    try {
      const card = await generateTextImage(welcome(linked))
      if (wanted()) setPictures([card])
    } catch {
      if (!wanted()) return
      form.text ||= welcome(linked)
      toast('生成欢迎图片失败，请重试')
    } finally {
      done()
    }
  }

  /** What was chosen in the list of groups since this page was seen last. */
  function takeGroup() {
    if (groupWasCleared.get()) {
      groupWasCleared.remove()
      group.value = undefined
      return
    }
    const chosen = selectedGroup.getRecord<LinkedGroup>()
    selectedGroup.remove()
    if (!chosen?.groupName) return
    const isNew = String(chosen.groupId) !== String(group.value?.groupId)
    link(chosen)
    if (chosen.groupId) linkedGroupId.set(chosen.groupId)
    if (isNew && !query.id) void welcomeMembers(chosen)
  }

  function unlinkGroup() {
    if (isGroupFixed.value) return
    group.value = undefined
    linkedGroupId.remove()
  }

  if (query.id) {
    void loadEdited()
  } else if (query.groupName) {
    const linked = { groupName: query.groupName, groupId: query.group_id ?? '' }
    link(linked, true)
    void welcomeMembers(linked).then(draft.begin)
  } else {
    if (!isText) restoreDraft()
    draft.begin()
  }
  if (query.order_id) void loadOrderedGoods(query.order_id)
  onPageShow(takeGroup)

  // Pictures, film, topics

  function setPictures(pictures: string[]) {
    form.pictures = pictures.slice(0, MOST_PICTURES)
    if (!query.id) keptPictures.set(form.pictures)
  }

  function setFilm(film: string) {
    form.film = film
    if (!query.id) keptFilm.set(film)
  }

  /** In a post of a group a topic also stands in the text. */
  function addTopic(topic: PostTopic) {
    if (form.topics.some(({ id }) => id === topic.id)) return
    form.topics.push(topic)
    if (group.value && !form.text.includes(`#${topic.name}`)) form.text = `${form.text.trim() ? form.text : ''}#${topic.name} `
  }

  // Publishing

  function whatIsMissing() {
    if (group.value) return ''
    if (!form.text.trim()) return isText ? '请输入你的想法' : '请分享使用心得和体会'
    return query.type === 'video' && !form.film ? '请添加话题视频' : ''
  }

  let drawn: { words: string, picture: string } | undefined

  /** A post without a picture gets one of its words; a film can do without. */
  async function findPictures() {
    if (form.pictures.length || (!group.value && query.type === 'video')) return form.pictures
    const words = group.value ? welcome(group.value) : form.text
    if (drawn?.words !== words) {
      const done = showLoading('生成图片中')
      try {
        drawn = { words, picture: await generateTextImage(words, ground) }
      } catch (error) {
        throw isLoginFailure(error) ? error : new Error('生成图片失败，请重试')
      } finally {
        done()
      }
    }
    return [drawn.picture]
  }

  /** A post whose answer got lost isn't published twice. */
  const sendOnce = createOperation(query.id ? undefined : 'post_sending')

  const publish = useTask(async () => {
    if (!await gate.mayGoOn()) return
    const missing = whatIsMissing()
    if (missing) return toast(missing)
    const pictures = await findPictures()

    const video_link = group.value ? '' : form.film
    const post: Omit<CommunityPostForm, 'operation_id'> = {
      ...edited.value,
      image: pictures.slice(0, video_link ? 1 : MOST_PICTURES),
      content: form.text,
      topic_id: form.topics.map(({ id }) => id),
      spu_id: form.goods.map(idOfGoods),
      video_link,
      order_id: query.order_id,
      is_type: video_link ? 2 : 1,
      title: group.value ? form.title : undefined,
      group_id: group.value?.groupId,
    }
    const done = showLoading('保存中')
    const { data, message } = await sendOnce(body => query.id ? updatePlantApi(query.id, body) : createPlantApi(body), post).finally(done)
    toast(message || '发布成功', 'success')
    personal('NEED_REFRESH_HOME').set(true)
    forgetDraft()
    draft.forget()
    if (query.id) void renew(query.id)
    await leave(isRecord(data) ? data.community_id : query.id, post.is_type)
  })

  /** The pages that show the post have it as it is now. */
  async function renew(id: string) {
    const { data } = await plantDetailApi(id).catch(() => ({ data: null }))
    if (data) announceChange('post', id, readPost(data))
  }

  async function leave(id: string | number | undefined, type: 1 | 2) {
    if (topPage() !== page) return clear()
    const below = pages.value.at(-2)
    if (type === 1 && query.id && below?.path === '/pages/plantGrass/plant_detail/index' && below.query.id === query.id) return goBack()
    if (type === 1) return replacePage('/pages/plantGrass/plant_detail/index', { id, type })
    if (query.id) return switchTab('/pages/index/newIndex')
    await openPage('/pages/short_video/appSwiper/index', { id, user: 1, uid: store.uid ?? undefined, from: 'release' })
    clear()
  }

  /** Whoever comes back here doesn't find what they have published already. */
  const clear = () => { Object.assign(form, { title: '', text: '', pictures: [], film: '', goods: [], topics: [] }) }

  return reactive({
    form,
    isText,
    isFilmOnly: query.type === 'video',
    isNew: !query.id,
    ground,
    mode: computed(() => mediaMode(query.type, switches.community_app_switch)),
    group,
    isGroupFixed,
    unlinkGroup,
    setPictures,
    setFilm,
    addTopic,
    loading,
    problem,
    reload: loadEdited,
    gate,
    isPublishing: computed(() => publish.running),
    publish: publish.run,
  })
}

export type PostEditor = ReturnType<typeof usePostEditor>
