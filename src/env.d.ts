/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

/** Only settings that stand below can be read. */
interface ViteTypeOptions { strictImportMetaEnv: unknown }

/**
 * Those without a question mark have a sample in `.env`, and a build for a real host asks for the company's own. An empty
 * one of `VITE_ABOUT_…` leaves its part of the page out.
 */
interface ImportMetaEnv {
  /** The host of the company's server, such as "api.example.com". Empty: the local server, at the address that the app was opened from. */
  readonly VITE_API_HOST?: string
  /** The web host, such as "www.example.com": the app, and the company's own pages at /mobile/ and /download/. */
  readonly VITE_SITE_HOST: string
  /** Where the browser version is tried out; WeChat doesn't sign anybody in there. */
  readonly VITE_TEST_WEB_HOST?: string
  /** The hosts of further web pages that the app may show within itself, with commas between them. */
  readonly VITE_WEB_VIEW_HOSTS?: string
  /** Where the films of posts are read from, if not from the object storage itself, such as "static.example.com". */
  readonly VITE_ASSET_HOST?: string
  /** The hosts of the object storage that makes pictures as wide as they are shown, with commas between them. */
  readonly VITE_PICTURE_HOSTS?: string

  /** Who runs the app, as on the business licence. The pages about the company and the documents below name it. */
  readonly VITE_COMPANY_NAME: string
  /** What the law wants at a page's foot: the ICP filing and the telecom licence. */
  readonly VITE_COMPANY_LICENCES: string
  readonly VITE_COMPANY_EMAIL: string
  /** For 官方客服 and 联系招商顾问. */
  readonly VITE_SERVICE_PHONE: string
  /** For 商务合作, with the name of who answers. */
  readonly VITE_BUSINESS_PHONE: string
  readonly VITE_BUSINESS_CONTACT: string
  /**
   * When the privacy policy and the user agreement were changed, and since when they hold. They are drafts until the
   * company has read them: `public/static/compliance`.
   */
  readonly VITE_POLICY_UPDATED: string
  readonly VITE_POLICY_EFFECTIVE: string

  /** 关于我们: a paragraph a line. The page's figures stand in `src/features/info/about/content.ts`. */
  readonly VITE_ABOUT_STORY: string
  /** "营业执照 | /company/licence.jpg" a line. Pictures lie in `public`, or anywhere at an https address. */
  readonly VITE_ABOUT_CERTIFICATES: string
  /** Names, with commas between them. */
  readonly VITE_ABOUT_PARTNERS: string
  /** "标题 | 一句话 | /company/event.jpg" a line. */
  readonly VITE_ABOUT_EVENTS: string
  /** 会议报名: the event's motto, and where it takes place. */
  readonly VITE_EVENT_THEME: string
  readonly VITE_EVENT_PLACE: string
  /** For another event than that of April 2025, such as "2027 算力大会" and "2027.04.02 8:30-9:10 签到". */
  readonly VITE_EVENT_TITLE?: string
  readonly VITE_EVENT_TIME?: string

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
