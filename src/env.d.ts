/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

/** Only settings that stand below can be read. */
interface ViteTypeOptions { strictImportMetaEnv: unknown }

interface ImportMetaEnv {
  /** The host of the company's server, such as "api.example.com". Empty: the address that the app was opened from. */
  readonly VITE_API_HOST?: string
  readonly VITE_TEST_API_HOST?: string
  /** Where the browser version is tried out; WeChat doesn't sign anybody in there. */
  readonly VITE_TEST_WEB_HOST?: string
  /** The company's website, such as "www.example.com"; its pages for phones and for downloads are shown within the app. */
  readonly VITE_SITE_HOST?: string
  /** The hosts of further web pages that the app may show within itself, with commas between them. */
  readonly VITE_WEB_VIEW_HOSTS?: string
  /** Where the films of posts are read from, if not from the object storage itself, such as "static.example.com". */
  readonly VITE_ASSET_HOST?: string
  /** The hosts of the object storage that makes pictures as wide as they are shown, with commas between them. */
  readonly VITE_PICTURE_HOSTS?: string
  /** "review" for a build that an app store is going to look at: it never offers an update. */
  readonly VITE_BUILD_CHANNEL?: string
  /** The app's page in Apple's App Store. */
  readonly VITE_APP_STORE_URL?: string
  /** What WeChat issued for this app, and the address under which iPhones lead back into it. */
  readonly VITE_WECHAT_APP_ID?: string
  readonly VITE_WECHAT_UNIVERSAL_LINK?: string
  /** For what the iPhone build is signed: "production", unless it says "sandbox". */
  readonly VITE_APNS_ENVIRONMENT?: string
  /** What Xiaomi's push service issued for this app: an id of 19 digits and a key of 13. */
  readonly VITE_XIAOMI_PUSH_APP_ID?: string
  readonly VITE_XIAOMI_PUSH_APP_KEY?: string
}

declare module '@vant/touch-emulator'
