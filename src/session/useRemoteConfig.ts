import { computed, reactive } from 'vue'
import { toRows } from './coerceReply'
import { useAppStore } from './store'

/**
 * The operators' switches and texts, with the values that hold until the server has sent them. The names are the
 * server's, also misspelt ones.
 */
const defaults = {
  alipay_open: 0,
  balance_func_status: 0,
  community_app_switch: [] as unknown[],
  community_auth: 0,
  community_reply_auth: 0,
  community_reply_status: 0,
  copy_command_status: 0,
  copyright_context: '',
  copyright_image: '',
  copyright_status: '',
  first_avatar_switch: '',
  hide_mer_status: 0,
  is_phone_login: 0,
  login_logo: '',
  margin_ico: '',
  margin_ico_switch: 0,
  member_status: 0,
  mer_intention_open: 1,
  mer_location: 0,
  navigation: {} as Record<string, unknown>,
  open_update_info: 0,
  procudt_increase_status: 0,
  recharge_switch: 0,
  recommend_switch: 0,
  routine_logo: '',
  share_pic: '',
  site_logo: '',
  site_name: '',
  store_street_theme: 1,
  store_user_min_recharge: 0,
  svip_switch_status: 0,
  sys_extension_type: 0,
  sys_intention_agree: '',
  wechat_phone_switch: 0,
  yue_pay_status: 0,
}

type Defaults = typeof defaults

/**
 * Switches and texts of the server, always up to date: `useRemoteConfig('site_name')`.
 * Those that aren't in the list above need a default: `useRemoteConfig({ share_title: '' })`.
 */
export function useRemoteConfig<Name extends keyof Defaults>(...names: Name[]): Readonly<Pick<Defaults, Name>>
export function useRemoteConfig<Own extends Record<string, unknown>>(withDefaults: Own): Readonly<Own>
export function useRemoteConfig(first: string | Record<string, unknown>, ...more: string[]) {
  const entries =
    typeof first === 'string'
      ? [first, ...more].map(name => [name, defaults[name as keyof Defaults]] as const)
      : Object.entries(first)
  const store = useAppStore()
  return reactive(
    Object.fromEntries(
      entries.map(([name, defaultValue]) => [
        name,
        computed(() => readWithDefault(defaultValue, store.globalData[name])),
      ]),
    ),
  )
}

/** The server may also write 1 as "1". A value of another type than the default is ignored. */
function readWithDefault(defaultValue: unknown, value: unknown) {
  if (value == null) return defaultValue
  if (typeof defaultValue === 'number') return Number.isFinite(Number(value)) ? Number(value) : defaultValue
  if (typeof defaultValue === 'string') return typeof value === 'object' ? defaultValue : String(value)
  if (Array.isArray(defaultValue)) return [toRows(value)].find(Array.isArray) ?? defaultValue
  return typeof value === 'object' && !Array.isArray(value) ? value : defaultValue
}
