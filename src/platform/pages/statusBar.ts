import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { computed, watch } from 'vue'
import { topPage } from './stack'

/** Makes the phone's clock and symbols light on pages with a dark bar. */
export function syncStatusBarStyle() {
  const isDark = computed(() => topPage()?.route.bar === 'deep')
  watch(isDark, (dark) => {
    const style = dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light // named after the background, not after the symbols
    SystemBars.setStyle({ bar: SystemBarType.StatusBar, style }).catch(console.info)
  })
}
