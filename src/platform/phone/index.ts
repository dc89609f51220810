import { Device } from '@capacitor/device'
import { providePlugin } from '../plugins'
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

/** Before anything else in an installed app: what the phone is, what it can do, and the login that it keeps safe. */
export async function connectPhone() {
  const [{ manufacturer, model, osVersion, platform }] = await Promise.all([Device.getInfo(), openVault()])
  globalThis.orvaneDevice = { brand: manufacturer, model, osVersion, ...globalThis.orvaneDevice }
  providePlugin('orvappAlbum', album)
  providePlugin('orvappClipboard', clipboard)
  providePlugin('orvappCodeScanner', scanner)
  providePlugin('orvappFiles', files)
  providePlugin('orvappMediaPicker', mediaPicker)
  providePlugin('orvappPayment', payment)
  providePlugin('orvappPermissions', permissions)
  if (hasWechat(platform)) providePlugin('orvappWechat', wechat)
  if (platform !== 'ios') return
  providePlugin('orvappAppleSignIn', apple)
  providePlugin('orvappApnsPush', applePush)
}
