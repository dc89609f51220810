import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { deletePendingFile, loadPendingFile } from '@/platform/pendingFiles'
import { isLoginFailure } from '@/session/errors'
import { uploadImage } from '@/session/upload'
import { getPendingUploads, savePendingUploads } from './pendingUploads'
import { explainFailure } from './problem'

/** A picture of a form, uploaded or not. */
interface UploadItem {
  key: number
  /** The URL that the tile shows: of the local file if it was chosen here, otherwise of the uploaded picture. */
  src: string
  /** Missing until the picture is uploaded. */
  url?: string
  /** Missing for pictures that were uploaded before. */
  file?: File
  /** The name under which the phone keeps the file until it is uploaded. */
  fileName?: string
  progress?: number
  failed?: boolean
}

/** Uploads pictures as soon as they are added. `getPath`: where the server takes them, if not at the usual path. */
export function useUploads(getPath: () => string | undefined) {
  const items = ref<UploadItem[]>([])
  /** Uploads that aren't finished, and whose files the phone keeps. */
  const pendingItems = computed(() => items.value.filter(({ fileName, url }) => fileName && !url))
  let lastKey = 0
  let isMounted = true

  /** Replaces the uploaded pictures. Known ones keep their tiles. */
  function setUploadedUrls(urls: readonly string[]) {
    const itemsByUrl = new Map(items.value.map(item => [item.url, item]))
    const uploadedItems = urls.map(url => itemsByUrl.get(url) ?? { key: ++lastKey, src: url, url })
    const unfinishedItems = urls.length ? items.value.filter(({ url }) => !url) : [] // an emptied form has none
    items.value = [...uploadedItems, ...unfinishedItems]
  }

  function addFile(file: File, fileName?: string) {
    const item = reactive<UploadItem>({ key: ++lastKey, src: URL.createObjectURL(file), file, fileName })
    items.value.push(item)
    void upload(item)
  }

  async function upload(item: UploadItem) {
    item.failed = false
    item.progress = 0
    try {
      item.url = await uploadImage(item.file!, getPath(), progress => {
        item.progress = progress
      })
      // A form that was closed meanwhile never gets the URL, so it keeps the file and uploads it again when it is
      // reopened.
      if (isMounted && item.fileName) deletePendingFile(item.fileName)
    } catch (error) {
      item.failed = true
      if (items.value.includes(item) && !isLoginFailure(error))
        toast(await explainFailure(error, '图片上传失败，请重试'))
    }
    item.progress = undefined
  }

  function remove(index: number) {
    const [item] = items.value.splice(index, 1)
    if (item?.file) URL.revokeObjectURL(item.src)
    if (item?.fileName) deletePendingFile(item.fileName)
  }

  function removePending() {
    while (pendingItems.value.length) remove(items.value.indexOf(pendingItems.value[0]!))
  }

  /**
   * Continues uploads that stopped when the page or the app was closed. From then on, stores which uploads aren't
   * finished. `key` identifies the upload field.
   */
  async function resume(key: string) {
    await Promise.all(
      getPendingUploads(key).map(async fileName => {
        const file = await loadPendingFile(fileName)
        if (file && isMounted) addFile(file, fileName)
      }),
    )
    // Vue doesn't stop a watcher that was created after an `await`, so it checks `isMounted` itself.
    watch(
      () => pendingItems.value.map(({ fileName }) => fileName!),
      names => isMounted && savePendingUploads(key, names),
      { immediate: true },
    )
  }

  onScopeDispose(() => {
    isMounted = false
    for (const { file, src } of items.value) if (file) URL.revokeObjectURL(src)
  })

  return { items, setUploadedUrls, addFile, upload, remove, removePending, resume }
}
