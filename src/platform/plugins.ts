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

/** Plug-ins of the phone. A browser has none. */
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

/** Registers a plug-in that `phone/` has built from Capacitor's plug-ins. */
export function providePlugin<Name extends keyof Plugins>(name: Name, plugin: Plugins[Name]) {
  provided[name] = plugin
}

/**
 * Plug-ins come from `phone/`, from native code of the operator (the company that runs the app), or, in a test, from
 * `globalThis`.
 */
export function getPlugin<Name extends keyof Plugins>(name: Name): Plugins[Name] | undefined {
  const plugin = (globalThis as Partial<Plugins>)[name] ?? provided[name]
  if (plugin) return plugin
  if (!registered[name] && Capacitor.isPluginAvailable(name)) registered[name] = registerPlugin<Plugins[Name]>(name)
  return registered[name]
}
