import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { computed, watch } from 'vue'
import { topPage } from './stack'

/** Makes the phone's clock and symbols light on pages with a dark bar. */
export function syncStatusBarStyle() {
  const isDark = computed(() => topPage()?.route.bar === 'deep')
  watch(isDark, dark => {
    // Named after the background, not after the symbols.
    const style = dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light
    SystemBars.setStyle({ bar: SystemBarType.StatusBar, style }).catch(console.info)
  })
}
