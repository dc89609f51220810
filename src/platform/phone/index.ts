import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import { providePlugin } from '../plugins'
import { withPluginTimeout } from '../withPluginTimeout'
import { album } from './album'
import { apple } from './apple'
import { applePush } from './applePush'
import { clipboard } from './clipboard'
import { files } from './files'
import { mediaPicker } from './mediaPicker'
import { payment } from './payment'
import { permissions } from './permissions'
import { scanner } from './scanner'
import { openVault } from './vault'
import { hasWechat, wechat } from './wechat'

/**
 * Call it before everything else in an installed app. Provides the plug-ins and the device's data, and moves the
 * storage entries `secretKeys` to the keychain.
 */
export async function connectPhone(secretKeys: readonly string[]) {
  const platform = Capacitor.getPlatform()
  providePlugin('orvappAlbum', album)
  providePlugin('orvappClipboard', clipboard)
  providePlugin('orvappCodeScanner', scanner)
  providePlugin('orvappFiles', files)
  providePlugin('orvappMediaPicker', mediaPicker)
  providePlugin('orvappPayment', payment)
  providePlugin('orvappPermissions', permissions)
  if (hasWechat(platform)) providePlugin('orvappWechat', wechat)
  if (platform === 'ios') {
    providePlugin('orvappAppleSignIn', apple)
    providePlugin('orvappApnsPush', applePush)
  }
  const [device] = await Promise.all([withPluginTimeout(Device.getInfo()), openVault(secretKeys)])
  // Values that are already set, for example by a test, take priority.
  if (device)
    globalThis.orvaneDevice = {
      brand: device.manufacturer,
      model: device.model,
      osVersion: device.osVersion,
      ...globalThis.orvaneDevice,
    }
}
