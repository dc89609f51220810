import { getPlugin } from './plugins'

export interface ClipboardPlugin {
  read: () => Promise<{ text: string }>
  write: (content: { text: string }) => Promise<void>
}

const getNativeClipboard = () => getPlugin('orvappClipboard')

/** Answers whether the text is in the clipboard now. */
export async function copyText(text: string) {
  try {
    await (getNativeClipboard()?.write({ text }) ?? navigator.clipboard.writeText(text))
    return true
  } catch {
    return copyBySelection(text) // over plain HTTP a browser offers nothing better
  }
}

function copyBySelection(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true // no keyboard
  field.style.cssText = 'position: fixed; opacity: 0'
  const focused = document.activeElement as HTMLElement | null
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  focused?.focus({ preventScroll: true })
  return copied
}

/** Empty where the app may not look. A browser is never made to ask for it: the question would come out of nowhere. */
export async function readClipboard() {
  try {
    const native = getNativeClipboard()
    if (native) return (await native.read()).text
    const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName })
    return state === 'granted' ? await navigator.clipboard.readText() : ''
  } catch {
    return ''
  }
}
