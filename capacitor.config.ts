import type { CapacitorConfig } from '@capacitor/cli'

const config: CapacitorConfig = {
  appId: 'com.orvane.app',
  appName: 'Orvane',
  webDir: 'dist-phone',
  // Shown on phones with an outdated browser engine.
  server: { errorPath: 'old-phone.html' },
  android: {
    minWebViewVersion: 111,
    // Leaves out `@capacitor/push-notifications`, which contains Firebase: notifications on Android use Xiaomi's
    // service.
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
    // The app has no dark mode, and draws under the system bars from the start.
    SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
  },
}

export default config
