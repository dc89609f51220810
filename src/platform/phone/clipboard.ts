import { Clipboard } from '@capacitor/clipboard'
import type { ClipboardPlugin } from '../clipboard'

export const clipboard: ClipboardPlugin = {
  read: async () => ({ text: (await Clipboard.read()).value }),
  write: ({ text }) => Clipboard.write({ string: text }),
}
