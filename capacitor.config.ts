import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.orvane.app',
  appName: 'Orvane',
  webDir: 'dist-phone',
  // Phones whose browser engine is too old for the app see this page instead.
  server: { errorPath: 'old-phone.html' },
  android: {
    minWebViewVersion: 111,
    // Firebase comes with this one, and notifications on Android are Xiaomi's.
    includePlugins: [
      '@aparajita/capacitor-secure-storage',
      '@capacitor-community/media',
      '@capacitor/app',
      '@capacitor/barcode-scanner',
      '@capacitor/camera',
      '@capacitor/clipboard',
      '@capacitor/device',
      '@capacitor/file-transfer',
      '@capacitor/filesystem',
      '@capacitor/network',
      '@capacitor/share',
      '@capgo/capacitor-wechat',
      'capacitor-native-settings',
    ],
  },
  plugins: {
    Badge: { persist: false },
    // The app is light also on a phone that is dark, and draws under the bars from the start.
    SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
  },
}

export default config
