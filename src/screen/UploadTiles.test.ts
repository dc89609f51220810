// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { useAppStore } from '@/session/store'
import { uploadImage } from '@/session/upload'
import UploadTiles from './UploadTiles.vue'

vi.mock('@/session/upload')
vi.mock('@/platform/pickers', () => ({ chooseImages: async () => ['a', 'b', 'c'].map(name => new File([name], name)) }))

test('pictures keep the order in which they were chosen; failed uploads can be retried, and removed pictures stay removed', async () => {
  setActivePinia(createPinia())
  useAppStore().LOGIN({ token: 'token' })
  const uploads = new Map<string, { succeed: (url: string) => void; fail: () => void }>()
  vi.mocked(uploadImage).mockImplementation(
    ({ name }) =>
      new Promise((succeed, reject) => {
        uploads.set(name, { succeed, fail: () => reject(new Error('太大了')) })
      }),
  )

  const pictures = ref(['/old.png'])
  const uploading = ref(false)
  const root = document.createElement('div')
  createApp(() =>
    h(UploadTiles, {
      modelValue: pictures.value,
      'onUpdate:modelValue': urls => {
        pictures.value = urls
      },
      'onUpdate:uploading': isUploading => {
        uploading.value = isUploading!
      },
    }),
  ).mount(root)
  const tap = async (label: string) => {
    root.querySelector<HTMLElement>(`[aria-label^="${label}"]`)!.click()
    await settle()
  }
  const settle = async () => {
    await new Promise(resolve => {
      setTimeout(resolve)
    })
    await nextTick()
  }

  await tap('添加图片') // the tiles are now: old, a, b, c
  uploads.get('c')!.succeed('/c.png')
  uploads.get('a')!.fail()
  await settle()
  expect({ pictures: pictures.value, uploading: uploading.value }).toEqual({
    pictures: ['/old.png', '/c.png'],
    uploading: true,
  })

  await tap('删除图片3') // b, which is still being uploaded
  uploads.get('b')!.succeed('/b.png')
  await tap('上传失败')
  uploads.get('a')!.succeed('/a.png')
  await settle()
  expect({ pictures: pictures.value, uploading: uploading.value }).toEqual({
    pictures: ['/old.png', '/a.png', '/c.png'],
    uploading: false,
  })
})
