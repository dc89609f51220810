/// <reference types="vite/client" />
/// <reference types="unplugin-icons/types/vue" />

/** Only settings that are listed below can be read. */
interface ViteTypeOptions {
  strictImportMetaEnv: unknown
}

/**
 * Settings without a question mark have a sample value in `.env`. A build for the production server fails until the
 * company's own values replace them. Only those of `VITE_ABOUT_…` may be empty: the page leaves out that part.
 */
interface ImportMetaEnv {
  /**
   * The host of the company's server, such as "api.example.com". Default: the local server, at the host of the page.
   */
  readonly VITE_API_HOST?: string
  /** The web host, such as "www.example.com": the app, and the company's own pages at /mobile/ and /download/. */
  readonly VITE_SITE_HOST: string
  /** The host of the browser version's test site. It offers no login with WeChat. */
  readonly VITE_TEST_WEB_HOST?: string
  /** The hosts of further web pages that may open inside the app, separated by commas. */
  readonly VITE_WEB_VIEW_HOSTS?: string
  /** The host from which the videos of posts are loaded, such as "static.example.com". Default: the object storage. */
  readonly VITE_ASSET_HOST?: string
  /** The hosts of the object storage, which resizes pictures. Separated by commas. */
  readonly VITE_PICTURE_HOSTS?: string

  /** The company that runs the app, as on the business licence. Its pages and the documents below name it. */
  readonly VITE_COMPANY_NAME: string
  /** The licences that the law requires at the foot of a page: ICP filing and telecom licence. */
  readonly VITE_COMPANY_LICENCES: string
  readonly VITE_COMPANY_EMAIL: string
  /** For 官方客服 and 联系招商顾问. */
  readonly VITE_SERVICE_PHONE: string
  /** For 商务合作, with the name of the contact. */
  readonly VITE_BUSINESS_PHONE: string
  readonly VITE_BUSINESS_CONTACT: string
  /**
   * The date of the last change of the privacy policy and the user agreement, and the date since when they are valid.
   * They are drafts until the company has read them: `public/static/compliance`.
   */
  readonly VITE_POLICY_UPDATED: string
  readonly VITE_POLICY_EFFECTIVE: string

  /** 关于我们: one paragraph per line. The page's figures stand in `src/features/info/about/content.ts`. */
  readonly VITE_ABOUT_STORY: string
  /** One "营业执照 | /company/licence.jpg" per line. Pictures are in `public`, or at any https address. */
  readonly VITE_ABOUT_CERTIFICATES: string
  /** Names, separated by commas. */
  readonly VITE_ABOUT_PARTNERS: string
  /** One "标题 | 一句话 | /company/event.jpg" per line. */
  readonly VITE_ABOUT_EVENTS: string
  /**
   * 显卡维修: up to four photographs of repairs, one per line, in the order of `src/features/info/repair/content.ts`.
   */
  readonly VITE_ABOUT_CASES: string
  /** 会议报名: the event's title, time, motto and place. */
  readonly VITE_EVENT_TITLE: string
  readonly VITE_EVENT_TIME: string
  readonly VITE_EVENT_THEME: string
  readonly VITE_EVENT_PLACE: string

  /** "review" for a build that an app store reviews. It never offers an update. */
  readonly VITE_BUILD_CHANNEL?: string
  /** The app's page in Apple's App Store. */
  readonly VITE_APP_STORE_URL?: string
  /** WeChat's id for this app, and the universal link by which iPhones return to it. */
  readonly VITE_WECHAT_APP_ID?: string
  readonly VITE_WECHAT_UNIVERSAL_LINK?: string
  /** The environment for which the iPhone build is signed. Default: "production". Otherwise "sandbox". */
  readonly VITE_APNS_ENVIRONMENT?: string
  /** The id (19 digits) and the key (13 digits) that Xiaomi's push service has issued for this app. */
  readonly VITE_XIAOMI_PUSH_APP_ID?: string
  readonly VITE_XIAOMI_PUSH_APP_KEY?: string
}

declare module '@vant/touch-emulator'
