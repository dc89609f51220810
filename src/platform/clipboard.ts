import { getPlugin } from './plugins'

export interface ClipboardPlugin {
  read: () => Promise<{ text: string }>
  write: (content: { text: string }) => Promise<void>
}

const getNativeClipboard = () => getPlugin('orvappClipboard')

/** Resolves with whether the text was copied. */
export async function copyText(text: string) {
  try {
    await (getNativeClipboard()?.write({ text }) ?? navigator.clipboard.writeText(text))
    return true
  } catch {
    return copyBySelection(text) // the clipboard API is missing over plain HTTP
  }
}

function copyBySelection(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true // keeps the phone's keyboard closed
  field.style.cssText = 'position: fixed; opacity: 0'
  const focusedElement = document.activeElement as HTMLElement | null
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  focusedElement?.focus({ preventScroll: true })
  return copied
}

/**
 * Returns an empty text if the user hasn't permitted reading. A browser isn't made to ask for the permission, because
 * the question would surprise the user.
 */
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
