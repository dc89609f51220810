import { toast } from './feedback'
import { inSameHands } from './hands'
import { topPage } from './pages'
import { getPlugin } from './plugins'

/**
 * What a person chooses from the phone. An empty answer means that there is nothing more to say: the person
 * changed their mind, or was told why it can't be. A failure carries the words to show.
 */
export type PickerSource = 'album' | 'camera'
export type FileKind = 'image' | 'video' | 'media'
export type PickerKind = FileKind | 'place' | 'code'

interface Place {
  name: string
  address: string
  latitude: number
  longitude: number
}

/** Stands before every picker: opens it, perhaps with fewer sources, or answers nothing. */
type PickerGuard = <Found>(
  kind: PickerKind,
  sources: PickerSource[],
  open: (sources: PickerSource[]) => Promise<Found>,
) => Promise<Found | undefined>

let guard: PickerGuard = (_kind, sources, open) => open(sources)

/** Who is led elsewhere while the phone's camera is open doesn't send its picture to the page that they have left. */
const ask: PickerGuard = async (kind, sources, open) => {
  const page = topPage()
  const found = await inSameHands(guard(kind, sources, open))
  if (page === topPage()) return found
  if ([found].flat().some(Boolean)) toast('页面已切换，请重新选择')
}

export function guardPickers(newGuard: PickerGuard) {
  guard = newGuard
}

interface Wish {
  count?: number
  /** Both, unless told otherwise. */
  sourceType?: PickerSource[]
  /** A phone makes videos smaller, unless told otherwise. */
  compressed?: boolean
}

export const chooseImages = (wish?: Wish) => chooseFiles('image', wish)
export const chooseMedia = (wish?: Wish) => chooseFiles('media', wish)
export const chooseVideo = async (wish?: Omit<Wish, 'count'>) => (await chooseFiles('video', { ...wish, count: 1 }))[0]

async function chooseFiles(kind: FileKind, { count = 9, sourceType = [], compressed = true }: Wish = {}) {
  const sources: PickerSource[] = sourceType.length ? sourceType : ['album', 'camera']
  const files = await ask(kind, sources, (allowed) => {
    const native = getPlugin('orvappMediaPicker')
    return native ? pickNatively(native, { kind, count, compressed, sources: allowed }) : pickInBrowser(kind, count, allowed)
  }) ?? []
  if (files.length > count) toast(`最多选择${count}个，已保留前${count}个`)
  return files.slice(0, count)
}

/** The operator's own plug-in: a map of the maker with whom they have a contract. */
export interface PlacePickerPlugin {
  /** Answers no place when the person changed their mind. */
  choose: () => Promise<{ place?: Place }>
}

const getPlacePicker = () => getPlugin('orvappPlacePicker')

/** Whether to offer it at all. */
export const canChooseLocation = () => Boolean(getPlacePicker())

export const chooseLocation = () => ask('place', [], async () => (await getPlacePicker()?.choose())?.place)

export interface CodeScannerPlugin {
  scan: () => Promise<{ text?: string }>
}

/** Answers what the code says. */
export const scanCode = () => ask('code', [], async () => {
  const scanner = getPlugin('orvappCodeScanner')
  if (!scanner) throw new Error('暂不支持扫码，请使用系统相机扫描')
  return (await scanner.scan()).text
})

export interface MediaPickerPlugin {
  /** Answers no files when the person changed their mind. */
  pick: (wish: { kind: FileKind, count: number, compressed: boolean, sources: PickerSource[] }) => Promise<{ files: NativeFile[] }>
}

export interface NativeFile {
  /** An address that the page can read. */
  webPath: string
  name: string
  type: string
}

async function pickNatively(picker: MediaPickerPlugin, wish: Parameters<MediaPickerPlugin['pick']>[0]) {
  const { files } = await picker.pick(wish)
  return Promise.all(files.map(async ({ webPath, name, type }) => new File([await (await fetch(webPath)).blob()], name, { type })))
}

const accepted: Record<FileKind, string> = { image: 'image/*', video: 'video/*', media: 'image/*,video/*' }

/** Browsers open this only shortly after a touch. Where both sources are allowed, a phone offers them by itself. */
function pickInBrowser(kind: FileKind, count: number, sources: PickerSource[]) {
  return new Promise<File[]>((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accepted[kind]
    input.multiple = count > 1
    if (!sources.includes('album')) input.setAttribute('capture', 'environment')

    const over = new AbortController()
    const finish = () => {
      over.abort()
      resolve([...input.files ?? []])
    }
    input.onchange = input.oncancel = finish
    // Before version 113 Android's WebView doesn't tell of a cancel, but the next touch does.
    window.addEventListener('pointerdown', finish, { capture: true, signal: over.signal })
    input.click()
  })
}
