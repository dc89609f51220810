import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { computed, watch } from 'vue'
import { topPage } from './stack'

/** The phone's clock and signs stand over the top of the page: light where that is dark. */
export function followPageTops() {
  const isDark = computed(() => topPage()?.route.bar === 'deep')
  watch(isDark, (dark) => {
    SystemBars.setStyle({ bar: SystemBarType.StatusBar, style: dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light }).catch(console.info)
  })
}
