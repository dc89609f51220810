const theme =
  '--view-theme: #FF761A;--view-assist:#FF7612;--view-priceColor:#FF761A;' +
  '--view-bgColor:rgba(255, 118, 18,.1);--view-minorColor:rgba(233, 51, 35,.1);--view-bntColor11:#FDA923;' +
  '--view-bntColor12:#FD6523;--view-bntColor21:#F11B09;--view-bntColor22:#F67A38;'

/** The operators' switches and texts, with the real server's names. 1 means on. */
export const seedConfig = (): Record<string, unknown> => ({
  global_theme: { theme, type: 'default' },
  site_name: 'Orvane',
  site_logo: '',
  login_logo: '',
  routine_logo: '',
  share_pic: '',
  share_title: 'Orvane：算力硬件的现货、行情和群聊',
  beian_sn: '',
  tempid: [],
  wechat_config_appid: '',

  // Login and profile
  wechat_phone_switch: 1,
  is_phone_login: 0,
  open_update_info: 1,
  first_avatar_switch: '',
  member_status: 1,
  svip_switch_status: 1,
  copy_command_status: 1,

  // Payments
  alipay_open: 1,
  yue_pay_status: 1,
  balance_func_status: 1,
  recharge_switch: 1,
  store_user_min_recharge: 10,

  // Shops
  hide_mer_status: 0,
  mer_location: 1,
  mer_intention_open: 1,
  sys_intention_agree: '<p>入驻商户应保证所售硬件来源合法、描述属实，并按约定发货和提供售后。</p>',
  store_street_theme: 1,
  margin_ico_switch: 1,
  margin_ico: '/icon.svg',
  procudt_increase_status: 1,
  sys_extension_type: 0, // WeChat doesn't pay withdrawals out by itself

  // Home, community
  recommend_switch: 1,
  index_recommend_product: 1,
  hot_ranking_switch: 1,
  navigation: {},
  community_status: 1,
  community_app_switch: [1, 2], // posts with pictures, and with a video
  community_auth: 0,
  community_reply_auth: 0,
  community_reply_status: 1,

  copyright_status: '',
  copyright_image: '',
  copyright_context: '',
})
