import { computed, reactive, shallowRef, toRefs, watch } from 'vue'
import { orderAssociatePlantApi } from '@/api/community'
import { readPost } from '@/domain/community/post'
import type { Post, PostTopic } from '@/domain/community/post'
import { fetchGroup } from '@/domain/groups/fetchGroup'
import { toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { showError } from '@/screen/showError'
import { useDraft } from '@/screen/useDraft'
import { useLoad } from '@/screen/useLoad'
import { useRemoteConfig } from '@/session/useRemoteConfig'
import { fetchOwnPost } from '../posts/fetchPost'
import { pickBackground } from './drawTextPicture'
import { clearDraftMedia, draftVideo, draftPictures } from './editorStorage'
import { postCall } from './postCall'
import { createEmptyForm, getPostContent, getTopicsInText, MAX_PICTURES, readForm, toLinkedGoods } from './postForm'
import { useLinkedGroup } from './useLinkedGroup'
import { usePublishPost } from './usePublishPost'
import type { PublishedPost } from './usePublishPost'

/**
 * What the user can add. `video`: a video and its cover, in any order. `videoFirst`: a video, and then its cover.
 * `either`: pictures or a video.
 */
type MediaMode = 'pictures' | 'video' | 'videoFirst' | 'either'

/** `type` comes from the editor's address. `allowedTypes` is set by the operators: 1 for pictures, 2 for videos. */
function getMediaMode(type: string | undefined, allowedTypes: readonly unknown[]): MediaMode {
  if (type === 'photo' || type === 'text') return 'pictures'
  if (type === 'video') return 'videoFirst'
  if (allowedTypes.length > 1) return 'either'
  return allowedTypes.length === 0 || Number(allowedTypes[0]) === 1 ? 'pictures' : 'video'
}

/** State of the post editor, for new and existing posts. */
export function usePostEditor() {
  const { query } = usePage<'/pages/plantGrass/plant_release/index'>()
  const switches = useRemoteConfig('community_app_switch')

  const isText = query.type === 'text'
  const mediaMode = computed(() => getMediaMode(query.type, switches.community_app_switch))
  const form = reactive(createEmptyForm())
  // The query or the existing post may fix the group.
  const { group, isFixed: isGroupFixed, linkFixedGroup, unlinkGroup, chooseGroup } = useLinkedGroup(adaptToGroup)
  const background = pickBackground()

  const { title, text, topics, pictures, film, goods } = toRefs(form)
  /** Pictures and video of an ordinary new post are also stored for the editor's next start. */
  const storesMedia = !query.id && !query.group_id
  // The products of an order are loaded, not stored.
  const draftFields = reactive({ title, text, topics, pictures, film, group, ...(!query.order_id && { goods }) })
  // Each post has its own draft, so that editing an old post keeps the draft of a new one.
  const draftKey = `form_post_${[query.id, query.group_id, query.order_id, query.type].join('_')}`
  const draft = useDraft<typeof draftFields, PublishedPost>(draftKey, draftFields, {
    lazy: true,
    keepsSentValues: Boolean(query.id),
    onAccepted: (post, newInput) => (newInput ? draft.startDraft(newInput) : leaveEditor(post)),
    onRemoved: storesMedia ? clearDraftMedia : undefined,
    onDraftRemovedElsewhere: storesMedia ? restoreDraftMedia : undefined,
  })

  // Initial content: an existing post, or the group that the user came from. `draft` also restores the user's input.

  const existingPost = useLoad(async () => ({ data: await fetchOwnPost(query.id!) }), { lazy: true })
  const savedPost = shallowRef<Post>()
  watch(
    () => existingPost.data,
    post => {
      savedPost.value = readPost(post!)
      const linkedGroup = savedPost.value.group
      if (linkedGroup) linkFixedGroup({ groupName: linkedGroup.name, groupId: linkedGroup.id })
      draft.mergeRecord(readForm(post!))
    },
    { once: true },
  )

  const queryGroup = useLoad(async () => ({ data: await fetchGroup(query.group_id) }), { lazy: true })
  watch(
    () => queryGroup.data,
    loadedGroup => {
      linkFixedGroup({ groupName: loadedGroup!.name, groupId: loadedGroup!.id })
      draft.beginEditing()
    },
    { once: true },
  )

  function restoreDraftMedia() {
    const storedPictures = draftPictures.get()
    const urls = Array.isArray(storedPictures) ? storedPictures.map(String) : []
    const maxCount = mediaMode.value === 'video' ? 1 : MAX_PICTURES // a video has only a cover
    form.pictures = urls.slice(0, maxCount)
    if (mediaMode.value !== 'pictures') form.film = String(draftVideo.get() ?? '')
  }

  const orderedGoods = useLoad(() => orderAssociatePlantApi(query.order_id!), { lazy: true, onFailure: showError })
  watch(
    () => orderedGoods.data,
    goods => {
      form.goods = goods!.map(toLinkedGoods)
    },
  )

  const initialLoad = query.id ? existingPost : queryGroup
  if (query.id || query.group_id) {
    void initialLoad.reload()
  } else {
    if (!isText) restoreDraftMedia()
    draft.beginEditing()
  }
  if (!query.id) postCall.fetchExistingIds()
  if (query.order_id) void orderedGoods.reload()

  // Editing

  const content = computed(() => getPostContent(form, { type: query.type, group: group.value, saved: savedPost.value }))

  function setPictures(pictures: string[]) {
    form.pictures = pictures.slice(0, MAX_PICTURES)
    if (storesMedia) draftPictures.set(form.pictures)
  }

  function setVideo(videoUrl: string) {
    form.film = videoUrl
    if (storesMedia) draftVideo.set(videoUrl)
  }

  /** In a group's post, the topic is also added to the text. */
  function addTopic(topic: PostTopic) {
    const isTopic = ({ id }: PostTopic) => id === topic.id
    if (!form.topics.some(isTopic)) form.topics.push(topic)
    const isInText = getTopicsInText(form.text, form.topics).some(isTopic)
    if (group.value && !isInText) form.text = `${form.text.trim() ? form.text : ''}#${topic.name} `
  }

  /** A group's post shows its topics in the text, and has no video. */
  function adaptToGroup() {
    form.topics.forEach(addTopic)
    if (form.film) toast('关联群聊后不能发布视频')
  }

  const publishOptions = { form, group, content, savedPost, background, draft }
  const { phoneCheck, publish, leaveEditor, errorOf } = usePublishPost(publishOptions)

  return reactive({
    form,
    isText,
    background,
    mediaMode,
    group,
    isGroupFixed,
    unlinkGroup,
    chooseGroup,
    content,
    setPictures,
    setVideo,
    addTopic,
    initialLoad,
    phoneCheck,
    errorOf,
    isPublishing: computed(() => publish.running),
    publish: publish.run,
  })
}

export type PostEditor = ReturnType<typeof usePostEditor>
