import { Capacitor, registerPlugin } from '@capacitor/core'
import type { AlbumPlugin } from './album'
import type { ClipboardPlugin } from './clipboard'
import type { FilesPlugin } from './files'
import type { AppleSignInPlugin, WechatPlugin } from './loginProviders'
import type { MiniProgramPlugin } from './miniProgram'
import type { PaymentPlugin } from './payment'
import type { PermissionsPlugin } from './permissions'
import type { AlipayPlugin } from './phone/payment'
import type { CodeScannerPlugin, MediaPickerPlugin, PlacePickerPlugin } from './pickers'
import type { ApnsPushPlugin, XiaomiPushPlugin } from './push'
import type { WechatSharePlugin } from './share'

/** What only a phone can do; a browser has none. */
export interface Plugins {
  orvappAlbum: AlbumPlugin
  orvappAlipay: AlipayPlugin
  orvappApnsPush: ApnsPushPlugin
  orvappAppleSignIn: AppleSignInPlugin
  orvappClipboard: ClipboardPlugin
  orvappCodeScanner: CodeScannerPlugin
  orvappFiles: FilesPlugin
  orvappMediaPicker: MediaPickerPlugin
  orvappPayment: PaymentPlugin
  orvappPermissions: PermissionsPlugin
  orvappPlacePicker: PlacePickerPlugin
  orvappWechat: WechatPlugin & WechatSharePlugin & MiniProgramPlugin
  orvappXiaomiPush: XiaomiPushPlugin
}

const provided: Partial<Plugins> = {}
const registered: Partial<Plugins> = {}

/** `phone/` puts here what Capacitor's plug-ins can do, in the words in which the app asks for it. */
export function providePlugin<Name extends keyof Plugins>(name: Name, plugin: Plugins[Name]) {
  provided[name] = plugin
}

/** Some come from `phone/`, some are the operator's own plug-ins in the phone build, and a test puts one on `globalThis`. */
export function getPlugin<Name extends keyof Plugins>(name: Name): Plugins[Name] | undefined {
  const given = (globalThis as Partial<Plugins>)[name] ?? provided[name]
  if (given) return given
  if (!registered[name] && Capacitor.isPluginAvailable(name)) registered[name] = registerPlugin<Plugins[Name]>(name)
  return registered[name]
}
