import type { Ref, ShallowRef } from 'vue'
import { updatePlantApi } from '@/api/community'
import type { CommunityPost, CommunityPostForm } from '@/api/community'
import { readPost } from '@/domain/community/post'
import type { Post } from '@/domain/community/post'
import { toast, withLoading } from '@/platform/feedback'
import { goBack, pages, replacePage, switchTab, usePage } from '@/platform/pages'
import { announceChange } from '@/screen/changes'
import { useClosePage } from '@/screen/useClosePage'
import { useFormErrors } from '@/screen/useFormErrors'
import { useTask } from '@/screen/useTask'
import { isLoginFailure, isRefusal } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { usePhoneCheck } from '../phone/usePhoneCheck'
import { fetchPost } from '../posts/fetchPost'
import { generateTextImage } from './drawTextPicture'
import type { LinkedGroup } from './editorStorage'
import { postCall } from './postCall'
import { MAX_CARD_TEXT_LENGTH, readForm } from './postForm'
import type { PostContent, PostForm } from './postForm'

const fieldNames: Record<keyof PostForm, string> = {
  title: '标题',
  text: '文字',
  pictures: '图片',
  film: '视频',
  goods: '商品',
  topics: '话题',
}

interface PublishOptions {
  form: PostForm
  /** With a group, the post is an invitation to it. */
  group: Ref<LinkedGroup | undefined>
  content: Readonly<Ref<PostContent>>
  /** The post that is being edited, as the server has it. */
  savedPost: ShallowRef<Post | undefined>
  /** CSS colour behind the text, when a picture is drawn from it. */
  background: string
  draft: {
    mergeRecord: (newest: PostForm) => { conflicts: string[] }
    whileSending: (work: () => Promise<unknown>) => Promise<unknown>
    updateInputBeingSent: () => void
    finishSending: (post: PublishedPost) => void
    isBeingSent: () => boolean
  }
}

export interface PublishedPost {
  /** Missing if the server hasn't told it. */
  id?: string | number
  /** 1: with pictures, 2: a video. */
  type: 1 | 2
}

/** Publishes or saves the post, then opens it. After a change to a video, the home tab opens instead. */
export function usePublishPost({ form, group, content, savedPost, background, draft }: PublishOptions) {
  const page = usePage<'/pages/plantGrass/plant_release/index'>()
  const { query } = page
  const store = useAppStore()
  const closePage = useClosePage()
  const phoneCheck = usePhoneCheck('community_auth')

  const { errorOf, validate, confirmOverwrite } = useFormErrors(form)

  function getTextError() {
    const isCard = query.type === 'text'
    if (!form.text.trim()) return isCard ? '请输入你的想法' : '请分享使用心得和体会'
    // Until a group was unlinked, the text could be longer. The card would cut it off.
    if (isCard && form.text.length > MAX_CARD_TEXT_LENGTH) return `文字不能超过${MAX_CARD_TEXT_LENGTH}字`
    return ''
  }

  /** Shows what is missing, and returns whether the post can be published. */
  function validatePost() {
    if (group.value) return true // an invitation to a group needs neither text nor video
    const videoError = query.type === 'video' && !form.film ? '请添加话题视频' : ''
    return validate({ text: getTextError(), film: videoError })
  }

  /**
   * Merges changes that were made on another device meanwhile. Returns the post's newest record, or undefined if the
   * user doesn't want to overwrite it.
   */
  async function mergeNewest(id: string) {
    const record = await fetchPost(id)
    const newest = readForm(record)
    const { conflicts } = draft.mergeRecord(newest) // updates the form, but keeps the user's input
    const mayOverwrite = await confirmOverwrite(conflicts as (keyof PostForm)[], newest, field => fieldNames[field])
    if (!mayOverwrite) return undefined
    savedPost.value = readPost(record)
    return record
  }

  /** The last picture that was drawn, so that another attempt doesn't upload it again. */
  let textPicture: { text: string; url: string } | undefined

  /** Returns the URLs of the post's pictures. If it has none, draws one from its text and uploads it. */
  async function preparePictures() {
    const { pictures, pictureText: text } = content.value
    if (!text) return pictures
    if (textPicture?.text !== text) {
      const drawing = generateTextImage(text, background).catch((error: unknown) => {
        throw isLoginFailure(error) || isRefusal(error) ? error : new Error('生成图片失败，请重试')
      })
      textPicture = { text, url: await withLoading('生成图片中', drawing, page) }
    }
    return [textPicture.url]
  }

  /** An existing post keeps the fields of `savedRecord` that the editor doesn't show. */
  function buildPost(image: string[], savedRecord?: CommunityPost): CommunityPostForm {
    const { topics, video: video_link } = content.value
    return {
      ...savedRecord,
      image,
      content: form.text,
      topic_id: topics.map(({ id }) => id),
      spu_id: form.goods.map(({ spu_id }) => spu_id),
      video_link,
      order_id: query.order_id,
      is_type: video_link ? 2 : 1, // 1: pictures, 2: video
      title: group.value ? form.title : undefined, // the editor offers a title only for invitations
      group_id: group.value?.groupId,
    }
  }

  async function submit() {
    if (!(await phoneCheck.checkPhone())) return
    if (!validatePost()) return
    const { id } = query
    const savedRecord = id ? await mergeNewest(id) : undefined
    if (id && !savedRecord) return // the user doesn't want to overwrite the other changes
    const post = buildPost(await preparePictures(), savedRecord)
    draft.updateInputBeingSent()
    const { data, message } = await withLoading('保存中', id ? updatePlantApi(id, post) : postCall.run(post), page)
    toast(message || (id ? '保存成功' : '发布成功'), 'success')
    userStorage('NEED_REFRESH_HOME').set(true)
    if (id) void announceUpdate(id)
    draft.finishSending({ id: data?.community_id ?? id, type: post.is_type })
  }
  const publish = useTask(() => draft.whileSending(submit), undefined, { isRunningElsewhere: draft.isBeingSent })

  /** Updates the post on other pages. */
  async function announceUpdate(id: string) {
    const record = await fetchPost(id).catch(() => undefined)
    if (record) announceChange('post', id, readPost(record))
  }

  function openNextPage({ id, type }: PublishedPost) {
    if (type === 1) {
      const { path, query: postQuery } = pages.value.at(-2) ?? {}
      const cameFromPost = query.id && path === '/pages/plantGrass/plant_detail/index' && postQuery?.id === query.id
      return cameFromPost ? goBack() : replacePage('/pages/plantGrass/plant_detail/index', { id, type })
    }
    if (query.id) return switchTab('/pages/index/newIndex')
    // `user: 1` marks the user's own video.
    const video = { id, user: 1, uid: store.uid ?? undefined, from: 'release' }
    return replacePage('/pages/short_video/appSwiper/index', video)
  }

  return { phoneCheck, publish, leaveEditor: (post: PublishedPost) => closePage(() => openNextPage(post)), errorOf }
}
