import { toast } from './feedback'
import { topPage } from './pages'
import { getPlugin } from './plugins'
import { abortOnUserSwitch } from './userSwitch'

/**
 * Pickers for pictures, files, places and codes. Without a result, the user has cancelled or already knows the reason.
 * Errors have a text for the user.
 */

export type PickerSource = 'album' | 'camera'
export type FileKind = 'image' | 'video'
export type PickerKind = FileKind | 'place' | 'code'

/** The user doesn't allow the app to use the camera or the album. */
export class SourceRefusedError extends Error {
  constructor(readonly source: PickerSource) {
    super(`no permission: ${source}`)
  }
}

interface Place {
  name: string
  address: string
  latitude: number
  longitude: number
}

/** Wraps every picker, to ask for permission first. Calls `open`, possibly with fewer sources, or returns nothing. */
type PickerGuard = <Result>(
  kind: PickerKind,
  sources: PickerSource[],
  open: (sources: PickerSource[]) => Promise<Result>,
) => Promise<Result | undefined>

let guard: PickerGuard = (_kind, sources, open) => open(sources)

/**
 * If another page has opened while the user was choosing, the result is dropped, because it was meant for the previous
 * page.
 */
const runPicker: PickerGuard = async (kind, sources, open) => {
  const page = topPage()
  const result = await abortOnUserSwitch(guard(kind, sources, open))
  if (page === topPage()) return result
  const hasChosen = [result].flat().some(Boolean) // a place, a code, or at least one file
  if (hasChosen) toast('页面已切换，请重新选择')
}

/** Sets the guard that wraps every picker. */
export function guardPickers(newGuard: PickerGuard) {
  guard = newGuard
}

interface FilePickerOptions {
  count?: number
  /** Default: both, as on all screens so far. */
  sourceType?: PickerSource[]
  /** Whether the phone may compress videos. Default: yes. */
  compressed?: boolean
}

export const chooseImages = (options?: FilePickerOptions) => chooseFiles('image', options)
export const chooseVideo = async (options?: Omit<FilePickerOptions, 'count'>) =>
  (await chooseFiles('video', { ...options, count: 1 }))[0]

async function chooseFiles(kind: FileKind, { count = 9, sourceType = [], compressed = true }: FilePickerOptions = {}) {
  const sources: PickerSource[] = sourceType.length ? sourceType : ['album', 'camera']
  const files =
    (await runPicker(kind, sources, allowed => {
      const native = getPlugin('orvappMediaPicker')
      return native
        ? pickNatively(native, { kind, count, compressed, sources: allowed })
        : pickInBrowser(kind, count, allowed)
    })) ?? []
  if (files.length > count) toast(`最多选择${count}个，已保留前${count}个`)
  return files.slice(0, count)
}

/** The operator's own plug-in, for the map provider with whom they have a contract. */
export interface PlacePickerPlugin {
  /** Resolves without a place if the user cancels. */
  choose: () => Promise<{ place?: Place }>
}

const getPlacePicker = () => getPlugin('orvappPlacePicker')

/** Whether this device can choose a place. */
export const canChooseLocation = () => Boolean(getPlacePicker())

export const chooseLocation = () => runPicker('place', [], async () => (await getPlacePicker()?.choose())?.place)

export interface CodeScannerPlugin {
  scan: () => Promise<{ text?: string }>
}

/** Resolves with the text of the code. */
export const scanCode = () =>
  runPicker('code', [], async () => {
    const scanner = getPlugin('orvappCodeScanner')
    if (!scanner) throw new Error('暂不支持扫码，请使用系统相机扫描')
    return (await scanner.scan()).text
  })

export interface MediaPickerPlugin {
  /** Resolves without files if the user cancels. */
  pick: (options: {
    kind: FileKind
    count: number
    compressed: boolean
    sources: PickerSource[]
  }) => Promise<{ files: NativeFile[] }>
}

export interface NativeFile {
  /** A URL from which the page can load the file. */
  webPath: string
  name: string
  type: string
}

async function pickNatively(picker: MediaPickerPlugin, options: Parameters<MediaPickerPlugin['pick']>[0]) {
  const { files } = await picker.pick(options)
  return Promise.all(
    files.map(async ({ webPath, name, type }) => new File([await (await fetch(webPath)).blob()], name, { type })),
  )
}

/** Milliseconds. Sooner taps are second taps on the same button, before the file dialog covers it. */
const DIALOG_OPENING_TIME = 1000

const acceptedTypes: Record<FileKind, string> = { image: 'image/*', video: 'video/*' }

/** Browsers open the file dialog only shortly after a tap. If both sources are allowed, phones let the user choose. */
function pickInBrowser(kind: FileKind, count: number, sources: PickerSource[]) {
  return new Promise<File[]>(resolve => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = acceptedTypes[kind]
    input.multiple = count > 1
    if (!sources.includes('album')) input.setAttribute('capture', 'environment') // opens the back camera at once

    const start = Date.now()
    const controller = new AbortController()
    const finish = () => {
      controller.abort()
      resolve([...(input.files ?? [])])
    }
    input.onchange = input.oncancel = finish
    // Android's WebView reports a cancelled choice only since version 113. Before that, the next tap shows that the
    // dialog is closed.
    window.addEventListener(
      'pointerdown',
      () => {
        if (Date.now() - start > DIALOG_OPENING_TIME) finish()
      },
      { capture: true, signal: controller.signal },
    )
    input.click()
  })
}
