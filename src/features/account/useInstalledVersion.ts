import { ref } from 'vue'
import { getDevice, getInstalledVersion } from '@/platform/device'
import { toast } from '@/platform/feedback'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { useTask } from '@/screen/useTask'
import { findUpdate, offerUpdate } from '@/shell/appUpdate'

/** The first Android builds all report 1.0.0, so their real version is unknown. */
const isUnnumbered = (version: string) => getDevice().platform === 'android' && version === '1.0.0'

/** The app's version, and whether there is a newer one. */
export function useInstalledVersion() {
  const version = ref('')
  /** For a badge. A forced update needs none, because its dialog can't be closed. */
  const hasOptionalUpdate = ref(false)

  /** Undefined if there is no newer version, or if the installed one is unknown: such a build counts as up to date. */
  const fetchUpdate = async () => {
    version.value = await getInstalledVersion()
    return isUnnumbered(version.value) ? undefined : findUpdate()
  }

  void useBackgroundLoad(async () => {
    hasOptionalUpdate.value = (await fetchUpdate())?.forced === false
  })()

  const checkVersion = useTask(async () => {
    const update = await fetchUpdate().catch(() => {
      throw new Error('检查更新失败')
    })
    if (update) void offerUpdate(update)
    else toast('当前已是最新版本')
  })

  return { version, hasOptionalUpdate, checkVersion }
}
