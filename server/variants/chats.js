// Other variants of replies that the company's servers are known to send: the chat room and frames.
// `change` turns the local server's reply into the other variant. See `Variant` in `index.ts`.

import {
  pipe,
  changeRecords,
  changeField,
  changeRows,
  renameFields,
  omitFields,
  setFields,
  wrapIn,
  getRows,
  toText,
  toJson,
  toDateTime,
} from './changes.js'

const toIsoTime = seconds => (Number(seconds) ? new Date(Number(seconds) * 1000).toISOString() : seconds)

const changeMessagesOfType = (type, change) => setFields(message => (Number(message.msn_type) === type ? change(message) : {}))
const tryParseJson = value => {
  try {
    return JSON.parse(value)
  } catch {
    return value
  }
}

// Messages, which are the same in all histories and frames

const messageVariants = [
  { variant: 'ids are called logId', change: renameFields({ log_id: 'logId', service_log_id: 'serviceLogId' }) },
  { variant: 'ids are called message_id', change: renameFields({ log_id: 'message_id', service_log_id: 'message_id' }) },
  {
    variant: 'ids are called messageId and are strings',
    change: setFields(({ log_id, service_log_id }) => ({
      log_id: undefined,
      service_log_id: undefined,
      messageId: toText(log_id ?? service_log_id),
    })),
  },
  { variant: 'the kind is called type', change: renameFields({ msn_type: 'type' }) },
  { variant: 'the kind is a string', change: setFields(({ msn_type }) => ({ msn_type: toText(msn_type) })) },
  {
    variant: 'the time is called create_time and is a string',
    change: setFields(({ send_time }) => ({ send_time: undefined, create_time: toText(send_time) })),
  },
  { variant: 'a text message is a number', change: changeMessagesOfType(1, () => ({ msn: 20_260_617 })) },
  { variant: 'a video is in video_url, without msn', change: changeMessagesOfType(12, ({ msn }) => ({ msn: undefined, video_url: msn })) },
  { variant: 'a video is in videoUrl, without msn', change: changeMessagesOfType(12, ({ msn }) => ({ msn: undefined, videoUrl: msn })) },
  { variant: 'a video is a record with its src', change: changeMessagesOfType(12, ({ msn }) => ({ msn: undefined, video: { src: msn } })) },
  { variant: 'a video is a record in msn', change: changeMessagesOfType(12, ({ msn }) => ({ msn: { url: msn } })) },
  { variant: 'a withdrawn message has is_revoked and keeps its text', change: changeMessagesOfType(1, () => ({ is_revoked: true })) },
  {
    variant: 'a large emoji is the URL of its picture',
    change: changeMessagesOfType(2, () => ({ msn: 'https://localhost/art/avatar-cat.webp' })),
  },
  {
    variant: 'the message contains the product',
    change: changeMessagesOfType(4, () => ({ product: { store_name: '带来的商品', image: '/art/goods-ram.svg', price: '12.50' } })),
  },
  {
    variant: 'the message contains the sale with its product',
    change: changeMessagesOfType(4, () => ({ product: { product: { title: '带来的商品', image: '/art/goods-ram.svg' }, price: 12.5 } })),
  },
  {
    variant: 'the goods are a record in msn',
    change: changeMessagesOfType(4, ({ msn }) => ({
      msn: toJson({ product_id: Number(msn), store_name: '带来的商品', image: '/art/goods-ram.svg', price: '12.50' }),
    })),
  },
  { variant: 'a listing is a record in msn', change: changeMessagesOfType(9, ({ msn }) => ({ msn: tryParseJson(msn) })) },
  {
    variant: 'a listing is encoded as JSON twice',
    change: changeMessagesOfType(9, ({ msn }) => ({ msn: toJson(toJson(tryParseJson(msn))) })),
  },
  {
    variant: 'a listing has wrappers and second names',
    change: changeMessagesOfType(9, ({ msn }) => ({
      msn: toJson({
        card_data: {
          detail: {
            secondHandProduct: pipe(
              renameFields({
                id: 'secondHandProductId',
                uid: 'userId',
                title: 'storeName',
                main_img: 'mainImg',
                desc: 'summary',
                release_time: 'releaseTime',
              }),
            )(tryParseJson(msn)),
          },
        },
      }),
    })),
  },
  {
    variant: 'a listing is beside an empty msn',
    change: changeMessagesOfType(9, ({ msn }) => ({ msn: '', second_hand_product: tryParseJson(msn) })),
  },
  {
    variant: 'a wish is in wanttoBuy',
    change: changeMessagesOfType(10, ({ msn }) => ({
      msn: toJson({ wanttoBuy: renameFields({ id: 'wantto_buy_id' })(tryParseJson(msn)) }),
    })),
  },
]

const card = {
  title: '询价 H100 80G',
  tag: 'GPU',
  summary: [
    { label: '型号', value: 'H100 80G' },
    { label: '数量', value: '8张' },
  ],
}

const quoteVariants = [
  {
    variant: 'the quoted message is called quoteSnapshot and is JSON',
    change: setFields(({ quote }) => ({ quote: undefined, quoteSnapshot: toJson(quote) })),
  },
  {
    variant: 'the quoted message is called quote_data and is JSON in JSON',
    change: setFields(({ quote }) => ({ quote: undefined, quote_data: quote && toJson(toJson(quote)) })),
  },
  { variant: 'the quoted message is inside another record', change: setFields(({ quote }) => (quote ? { quote: { quote } } : {})) },
  {
    variant: 'the quoted message has its second names',
    change: changeField(
      'quote',
      renameFields({
        log_id: 'quoteLogId',
        user_id: 'userId',
        sender_nickname: 'senderNickname',
        sender_avatar: 'senderAvatar',
        msn_type: 'msnType',
        content: 'msn',
        plain_text: 'plainText',
        image: 'imageUrl',
      }),
    ),
  },
  {
    variant: 'the quoted message has its third names',
    change: changeField(
      'quote',
      pipe(
        renameFields({ log_id: 'logId', sender_nickname: 'nickname', sender_avatar: 'avatar', msn_type: 'type', image: 'img' }),
        omitFields('plain_text'),
      ),
    ),
  },
  {
    variant: 'the quoted message is a card, sent as a record',
    change: changeField(
      'quote',
      setFields(() => ({ msn_type: 20, content: '', post_type: 'inquiry', post_id: 5, supply_card: card })),
    ),
  },
  {
    variant: 'the quoted message is a card, sent as JSON with second names',
    change: changeField(
      'quote',
      setFields(() => ({
        msn_type: undefined,
        content: '',
        postType: 'inquiry',
        postId: 5,
        supplyCard: toJson({
          card_title: card.title,
          tag_name: card.tag,
          summaryList: card.summary.map(({ label, value }) => ({ name: label, text: value })),
        }),
      })),
    ),
  },
]

/** Authors of group messages. */
const senderVariants = [
  { variant: 'is_sent is a boolean', change: setFields(({ is_sent }) => ({ is_sent: Boolean(is_sent) })) },
  { variant: 'is_sent is "true" or "false"', change: setFields(({ is_sent }) => ({ is_sent: String(Boolean(is_sent)) })) },
  {
    variant: 'is_sent is missing, send_type identifies the author',
    change: setFields(({ is_sent }) => ({ is_sent: undefined, send_type: toText(is_sent) })),
  },
  { variant: 'is_sent is missing, uid identifies the author', change: omitFields('is_sent') },
  {
    variant: 'only senderUid identifies the author',
    change: setFields(({ uid, user }) => ({
      is_sent: undefined,
      uid: undefined,
      senderUid: toText(uid),
      member: undefined,
      user: user && omitFields('uid')(user),
    })),
  },
  {
    variant: 'only member identifies the author',
    change: setFields(({ user }) => ({ is_sent: undefined, uid: undefined, user: user && omitFields('uid')(user) })),
  },
  {
    variant: 'only user.id identifies the author',
    change: pipe(omitFields('is_sent', 'uid', 'member'), changeField('user', renameFields({ uid: 'id' }))),
  },
  { variant: 'only uid identifies the sender', change: omitFields('user', 'member') },
  {
    variant: "the sender's name in the group is called groupNickname",
    change: setFields(({ uid }) => ({ member: { user_id: uid, groupNickname: `群名片${uid}` } })),
  },
  {
    variant: "the sender's name in the group is called displayName",
    change: setFields(({ uid }) => ({ member: { user_id: uid, displayName: `群名片${uid}` } })),
  },
  {
    variant: "the sender's name in the group is called memberNickname",
    change: setFields(({ uid }) => ({ memberNickname: `群名片${uid}` })),
  },
]

const forHistory = (call, variants) => variants.map(({ change, variant }) => ({ call, variant, change: changeRows(change) }))

// Groups

const memberVariants = [
  { variant: 'a list without counts', change: getRows },
  { variant: 'the members are in data', change: data => ({ data: getRows(data) }) },
  { variant: 'the members are in data.list', change: data => ({ data: { list: getRows(data) } }) },
  {
    variant: 'members have their id under uid, and user has none',
    change: changeRows(pipe(renameFields({ user_id: 'uid' }), changeField('user', omitFields('uid')))),
  },
  {
    variant: 'members have their id under uuid, and user has none',
    change: changeRows(
      pipe(
        setFields(({ user_id }) => ({ id: undefined, user_id: undefined, uuid: toText(user_id) })),
        changeField('user', omitFields('uid')),
      ),
    ),
  },
  {
    variant: 'only user has the id, as user_id',
    change: changeRows(pipe(omitFields('id', 'user_id'), changeField('user', renameFields({ uid: 'user_id' })))),
  },
  {
    variant: 'only user has the id, as id',
    change: changeRows(pipe(omitFields('id', 'user_id'), changeField('user', renameFields({ uid: 'id' })))),
  },
  { variant: 'members have no user record', change: changeRows(setFields(({ user }) => ({ ...user, user: undefined }))) },
  { variant: 'the role is called member_role', change: changeRows(renameFields({ role: 'member_role' })) },
  { variant: 'the picture is called user_avatar', change: changeRows(changeField('user', renameFields({ avatar: 'user_avatar' }))) },
  {
    variant: 'the picture is called user_avatar and is on the member',
    change: changeRows(setFields(({ user }) => ({ user_avatar: user?.avatar, user: user && omitFields('avatar')(user) }))),
  },
  {
    variant: 'the name in the group is called group_nickname',
    change: changeRows(setFields(({ user_id }) => ({ nickname: undefined, group_nickname: `群名片${user_id}` }))),
  },
  {
    variant: 'the name in the group is called memberNickname',
    change: changeRows(setFields(({ user_id }) => ({ nickname: undefined, memberNickname: `群名片${user_id}` }))),
  },
  {
    variant: 'the name in the group is called display_name',
    change: changeRows(setFields(({ user_id }) => ({ nickname: undefined, display_name: `群名片${user_id}` }))),
  },
]

const groupVariants = [
  { variant: 'member_info is called memberInfo', change: renameFields({ member_info: 'memberInfo' }) },
  { variant: 'member_info is called current_member', change: renameFields({ member_info: 'current_member' }) },
  { variant: 'member_info is called myMember', change: renameFields({ member_info: 'myMember' }) },
  {
    variant: 'membership is called inGroup and is a string',
    change: setFields(({ is_member }) => ({ is_member: undefined, inGroup: toText(is_member) })),
  },
  { variant: 'membership is a boolean', change: setFields(({ is_member }) => ({ is_member: Boolean(is_member) })) },
  {
    variant: 'a removed member has the status KICKED',
    change: changeField(
      'member_info',
      setFields(() => ({ status: 'KICKED' })),
    ),
  },
  {
    variant: 'a removed member has removed: true',
    change: changeField(
      'member_info',
      setFields(() => ({ removed: true })),
    ),
  },
  { variant: 'a non-member has isMember: "0"', change: setFields(() => ({ is_member: undefined, isMember: '0' })) },
  { variant: 'a non-member has no member_info', change: setFields(() => ({ is_member: undefined, member_info: null })) },
  {
    variant: 'message tells that the user was removed',
    change: setFields(() => ({ is_member: undefined, member_info: undefined, message: '你已被移出群聊' })),
  },
  {
    variant: 'a non-member has inGroup: false in member_info',
    change: pipe(
      omitFields('is_member'),
      changeField(
        'member_info',
        setFields(() => ({ inGroup: false })),
      ),
    ),
  },
  {
    variant: 'member avatars are records with a user',
    change: changeField(
      'group_avatar_members',
      changeRecords(avatar => ({ user: { avatar } })),
    ),
  },
  {
    variant: 'member avatars are records with user_avatar',
    change: changeField(
      'group_avatar_members',
      changeRecords(user_avatar => ({ user_avatar })),
    ),
  },
  {
    variant: 'member avatars are records with headImg',
    change: changeField(
      'group_avatar_members',
      changeRecords(headImg => ({ headImg })),
    ),
  },
  {
    variant: 'the role is empty',
    change: changeField(
      'member_info',
      setFields(() => ({ role: '' })),
    ),
  },
  { variant: 'tags are JSON', change: setFields(({ tags }) => ({ tags: toJson(tags) })) },
  {
    variant: 'tags are JSON, encoded for an address',
    change: setFields(({ tags }) => ({ tags: tags && encodeURIComponent(toJson(tags)) })),
  },
  {
    variant: 'tags are one string with commas',
    change: setFields(({ tags }) => ({ tags: changeRecords(({ tag_name }) => tag_name)(tags)?.join(', ') })),
  },
  {
    variant: 'tags are strings',
    change: changeField(
      'tags',
      changeRecords(({ tag_name }) => tag_name),
    ),
  },
  {
    variant: 'tags are named by label',
    change: changeField(
      'tags',
      changeRecords(({ tag_name }) => ({ label: tag_name })),
    ),
  },
  {
    variant: 'the remark is on the group',
    change: setFields(({ member_info }) => ({
      group_remark: '我的叫法',
      member_info: member_info && omitFields('group_remark')(member_info),
    })),
  },
  {
    variant: 'numbers are strings',
    change: setFields(({ group_id, member_count, join_type }) => ({
      group_id: toText(group_id),
      member_count: toText(member_count),
      join_type: toText(join_type),
    })),
  },
  { variant: 'can_at_all is "true"', change: setFields(() => ({ can_at_all: 'true' })) },
  { variant: 'can_at_all is 1', change: setFields(() => ({ can_at_all: 1 })) },
  {
    variant: 'the viewer joined after the notice, join_time is a date',
    change: changeField(
      'member_info',
      setFields(() => ({ join_time: '2099-01-01 10:00:00' })),
    ),
  },
  {
    variant: 'the viewer joined after the notice, joinTime is in milliseconds',
    change: changeField(
      'member_info',
      setFields(() => ({ join_time: undefined, joinTime: 4_070_908_800_000 })),
    ),
  },
  {
    variant: 'the viewer joined after the notice, createdAt is a date with slashes',
    change: changeField(
      'member_info',
      setFields(() => ({ join_time: undefined, createdAt: '2099/01/01 10:00' })),
    ),
  },
]

const noticeVariants = [
  { variant: 'the notice is the first of a list', change: data => (data ? [data] : []) },
  { variant: 'the notice is in notice', change: wrapIn('notice') },
  { variant: 'the notice is in latest_notice', change: wrapIn('latest_notice') },
  { variant: 'the notice is in data.data.group_notice', change: wrapIn('data', 'data', 'group_notice') },
  {
    variant: 'the notice has second names',
    change: renameFields({
      notice_id: 'noticeId',
      content: 'announcement',
      publish_time: 'publishTime',
      uid: 'publisherUid',
      publisher: 'publisherInfo',
    }),
  },
  {
    variant: 'the notice has third names',
    change: renameFields({ notice_id: 'groupNoticeId', content: 'groupNotice', publish_time: 'createTime' }),
  },
  { variant: 'the notice has an id and a text', change: renameFields({ notice_id: 'id', content: 'text' }) },
  { variant: 'the time is in milliseconds', change: setFields(({ publish_time }) => ({ publish_time: publish_time * 1000 })) },
  { variant: 'the time is a date', change: setFields(({ publish_time }) => ({ publish_time: toDateTime(publish_time) })) },
  {
    variant: 'the time is a date with slashes',
    change: setFields(({ publish_time }) => ({ publish_time: toDateTime(publish_time)?.replaceAll('-', '/') })),
  },
  {
    variant: 'the time is a date with dots and without seconds',
    change: setFields(({ publish_time }) => ({ publish_time: toDateTime(publish_time)?.replaceAll('-', '.').slice(0, 16) })),
  },
  {
    variant: 'the time is a date without its year',
    change: setFields(({ publish_time }) => ({ publish_time: toDateTime(publish_time)?.slice(5, 10) })),
  },
  { variant: 'the time is in ISO', change: setFields(({ publish_time }) => ({ publish_time: toIsoTime(publish_time) })) },
  {
    variant: 'the publisher is on the notice',
    change: setFields(({ publisher }) => ({
      uid: undefined,
      publisher: undefined,
      publisher_name: publisher?.nickname,
      publisher_avatar: publisher?.avatar,
    })),
  },
  {
    variant: 'only publisher_id identifies the publisher',
    change: setFields(({ uid }) => ({ uid: undefined, publisher: undefined, publisher_id: toText(uid) })),
  },
  {
    variant: 'the publisher has only a real name',
    change: changeField(
      'publisher',
      setFields(({ nickname }) => ({ uid: undefined, nickname: undefined, real_name: nickname })),
    ),
  },
  {
    variant: 'the publisher has only a nick_name',
    change: changeField(
      'publisher',
      setFields(({ nickname }) => ({ uid: undefined, nickname: undefined, nick_name: nickname })),
    ),
  },
  {
    variant: "the publisher's name in the group is called displayName",
    change: changeField(
      'publisher',
      setFields(() => ({ displayName: '群里的名字' })),
    ),
  },
  { variant: 'the publisher has a head_img', change: changeField('publisher', renameFields({ avatar: 'head_img' })) },
  { variant: 'the notice is marked as read', change: setFields(() => ({ viewerBannerStatus: 'READ' })) },
  { variant: 'the notice is hidden by bannerVisible', change: setFields(() => ({ bannerVisible: '0' })) },
]

const muteVariants = [
  { variant: 'is_all_muted is a boolean', change: setFields(() => ({ group_mute: { is_all_muted: true } })) },
  { variant: 'is_muted is a boolean, and group_mute is missing', change: () => ({ member_mute: { is_muted: true } }) },
  { variant: 'both mute records are missing', change: () => ({ group_mute: null }) },
]

// Private chats

const contactVariants = [
  { variant: 'the contact is in data', change: wrapIn('data') },
  {
    variant: 'the contact has second names',
    change: renameFields({
      remark_name: 'remarkName',
      display_name: 'displayName',
      avatar: 'user_avatar',
      reliability_score: 'reliabilityScore',
      tags: 'tagList',
    }),
  },
  {
    variant: 'tags are called selected_tags and are strings',
    change: setFields(({ tags }) => ({ tags: [], selected_tags: changeRecords(({ tag_name }) => tag_name)(tags) })),
  },
  { variant: 'tags are on user, as profile_tags', change: setFields(({ tags }) => ({ tags: undefined, user: { profile_tags: tags } })) },
  { variant: 'tags are named by tagName', change: changeField('tags', changeRecords(renameFields({ tag_name: 'tagName' }))) },
  {
    variant: 'tags are named by label',
    change: changeField(
      'tags',
      changeRecords(({ tag_name }) => ({ label: tag_name })),
    ),
  },
  { variant: 'a tag has a blank in its name', change: setFields(() => ({ tags: [{ tag_id: 1, tag_name: '北方 老客户' }] })) },
  {
    variant: 'two tags have one id',
    change: setFields(() => ({
      tags: [
        { tag_id: 1, tag_name: '甲' },
        { tag_id: 1, tag_name: '乙' },
      ],
    })),
  },
  {
    variant: 'reliability is a percentage in a string',
    change: setFields(({ reliability_score }) => ({ reliability_score: undefined, reliable_score: toText(reliability_score * 20) })),
  },
  { variant: 'reliability is called creditScore', change: renameFields({ reliability_score: 'creditScore' }) },
  {
    variant: 'reliability is on user',
    change: setFields(({ reliability_score }) => ({ reliability_score: undefined, user: { rating: reliability_score } })),
  },
]

const chatPartnerVariants = [
  { variant: 'only the contact record has the remark', change: omitFields('remark_name', 'display_name') },
  { variant: 'the name is called displayName', change: setFields(({ nickname }) => ({ nickname: undefined, displayName: nickname })) },
]

const quickReplyVariants = [
  { variant: 'the replies are a plain list', change: getRows },
  { variant: 'the replies are in data', change: data => ({ data: getRows(data) }) },
  { variant: 'the replies are strings', change: changeRows(({ content }) => content) },
  { variant: 'the replies have second names', change: changeRows(renameFields({ reply_id: 'quick_reply_id', content: 'replyContent' })) },
  {
    variant: 'the replies have an id and a title',
    change: changeRows(
      pipe(
        renameFields({ reply_id: 'id', content: 'title' }),
        setFields(({ sort, status }) => ({ sort: toText(sort), status: toText(status) })),
      ),
    ),
  },
]

const offerVariants = [
  { variant: 'the quotes are a plain list', change: getRows },
  { variant: 'the quotes are in data', change: data => ({ data: getRows(data) }) },
  { variant: 'the quotes are in data.list', change: data => ({ data: { list: getRows(data) } }) },
  { variant: 'the quotes are in records', change: data => ({ records: getRows(data) }) },
  { variant: 'the quotes are in items', change: data => ({ items: getRows(data) }) },
  {
    variant: 'the quotes have second names',
    change: changeRows(
      setFields(({ id, title, price, created_at }) => ({
        id: undefined,
        title: undefined,
        price: undefined,
        created_at: undefined,
        quoteId: id,
        goodsName: title,
        totalPrice: price,
        quoteTime: toText(created_at),
      })),
    ),
  },
  {
    variant: 'the title of a quote is on its post',
    change: changeRows(setFields(({ title }) => ({ title: undefined, postInfo: { product_name: title } }))),
  },
  {
    variant: 'the time of a quote is in milliseconds',
    change: changeRows(setFields(({ created_at }) => ({ created_at: created_at * 1000 }))),
  },
  { variant: 'the time of a quote is a date', change: changeRows(setFields(({ created_at }) => ({ created_at: toDateTime(created_at) }))) },
  {
    variant: 'the time of a quote is a date with slashes',
    change: changeRows(setFields(({ created_at }) => ({ created_at: toDateTime(created_at)?.replaceAll('-', '/') }))),
  },
]

const savedContactVariants = [
  { variant: 'the reply is empty', change: () => null },
  { variant: 'the contact is in data', change: wrapIn('data') },
]

const goodsVariants = [
  { variant: 'the name is called title', change: renameFields({ store_name: 'title' }) },
  {
    variant: 'the product is inside its sale',
    change: setFields(({ store_name, image, price }) => ({
      store_name: undefined,
      image: undefined,
      price: undefined,
      product: { store_name, image, price },
    })),
  },
]

const noticeCountVariants = [
  {
    variant: 'the count of quotes has its other names',
    change: changeField('supply_quote', renameFields({ unread_count: 'total_unread_count', version: 'snapshot_version' })),
  },
  {
    variant: 'the count of quotes is a string',
    change: changeField(
      'supply_quote',
      setFields(({ unread_count, version }) => ({ unread_count: toText(unread_count), version: toText(version) })),
    ),
  },
  { variant: 'interactions are missing', change: omitFields('interactive') },
  {
    variant: 'numbers are strings, and one is missing',
    change: setFields(({ socket_count }) => ({ socket_count: toText(socket_count), socket_count_mer: undefined })),
  },
]

// Frames

/** Variants of a new message. */
const newMessageVariants = [
  ...messageVariants.filter(({ variant }) => /^(ids|the kind is a|the time)/.test(variant)),
  { variant: 'the message is wrapped in another frame', change: data => ({ type: 'chat', data }) },
]

const newGroupMessageVariants = [
  { variant: 'the group is called groupId', change: pipe(renameFields({ group_id: 'groupId' }), omitFields('group', 'chat_type')) },
  { variant: 'only the nested record identifies the group', change: omitFields('group_id', 'chat_type') },
  { variant: 'the group id is missing, only chat_type is set', change: omitFields('group_id', 'group') },
]

const removalMessageVariants = [
  { variant: 'a message reports a removal in notice_type', change: setFields(() => ({ user: undefined, notice_type: 'member_removed' })) },
  { variant: 'a message reports a removal in action', change: setFields(() => ({ user: undefined, action: 'group_user_removed' })) },
  { variant: 'a message reports a removal with a flag', change: setFields(() => ({ user: undefined, memberRemoved: '1' })) },
]

const newPrivateMessageVariants = [
  {
    variant: 'service_user_id is missing, and ids are strings',
    change: setFields(({ uuid, sender_uid }) => ({ service_user_id: undefined, uuid: toText(uuid), sender_uid: toText(sender_uid) })),
  },
]

const newServiceMessageVariants = [
  { variant: 'service_user_id is missing', change: omitFields('service_user_id') },
  { variant: 'mer_id and service_user_id are missing', change: omitFields('mer_id', 'service_user_id') },
]

const withdrawalVariants = [
  {
    variant: 'the message is called service_log_id',
    change: setFields(({ log_id }) => ({ log_id: undefined, service_log_id: toText(log_id) })),
  },
  { variant: 'the withdrawal is wrapped in another frame', change: data => ({ type: 'revoke', data }) },
]

const removalVariants = [
  {
    variant: 'removed ids are one string with commas',
    change: setFields(({ user_id, user_ids }) => ({
      user_id: undefined,
      user_ids: undefined,
      removedUserIds: [user_id ?? user_ids].flat().join(', '),
    })),
  },
  {
    variant: 'removed ids are in member_ids',
    change: setFields(({ user_id, user_ids }) => ({ user_id: undefined, user_ids: undefined, member_ids: [user_id ?? user_ids].flat() })),
  },
  {
    variant: 'removed user and group are nested records',
    change: setFields(({ group_id, user_id }) =>
      user_id ? { group_id: undefined, user_id: undefined, group: { id: group_id }, user: { uid: user_id } } : {},
    ),
  },
]

const noticeFrameVariants = [
  {
    variant: 'only the nested record identifies the group, and the notice is called group_notice',
    change: setFields(({ group_id, notice }) => ({
      group_id: undefined,
      notice: undefined,
      group: { id: group_id },
      group_notice: notice,
    })),
  },
  { variant: 'the notice is the payload itself', change: setFields(({ notice }) => (notice ? { ...notice, notice: undefined } : {})) },
  {
    variant: 'a deletion is marked by event: Removed',
    change: setFields(({ action }) => (action ? { action: undefined, event: 'Removed', notice: undefined } : {})),
  },
]

const conversationRemovalVariants = [
  { variant: 'the removal has its second names', change: renameFields({ group_id: 'groupId', deleted_last_log_id: 'deletedLastLogId' }) },
  {
    variant: 'the group is a record, and the last id a string',
    change: setFields(({ group_id, deleted_last_log_id }) => ({
      group_id: undefined,
      group: { id: group_id },
      deleted_last_log_id: toText(deleted_last_log_id),
    })),
  },
  {
    variant: 'the last id is inside data',
    change: setFields(({ deleted_last_log_id }) => ({ deleted_last_log_id: undefined, data: { deleted_last_log_id } })),
  },
]

const errorTipVariants = [{ variant: 'only the text, without the group', change: ({ message }) => message }]

const refusalVariants = [
  { variant: 'the text is called errMsg', change: renameFields({ message: 'errMsg' }) },
  { variant: 'the text is within data', change: setFields(({ message }) => ({ message: undefined, data: { msg: message } })) },
]

/** Fields for banners, which any page can show. */
const groupBannerVariants = [
  {
    variant: 'the group has its second names and no record',
    change: setFields(({ group }) =>
      group ? { group: undefined, groupName: group.group_name, groupRemark: group.group_remark, memberCount: group.member_count } : {},
    ),
  },
  { variant: 'the group is called name', change: changeField('group', renameFields({ group_name: 'name' })) },
  { variant: 'the remark is in member_info', change: setFields(() => ({ member_info: { group_remark: '我的叫法' } })) },
  { variant: 'the sender is in another record', change: setFields(({ user }) => ({ user: undefined, member: undefined, sender: user })) },
  {
    variant: 'the sender is called senderNickname',
    change: setFields(({ user }) => ({ user: undefined, member: undefined, senderNickname: user?.nickname })),
  },
  {
    variant: 'the banner has its own title and text',
    change: setFields(() => ({ notification_banner_title: '服务器的标题', notification_banner_body: '服务器的话' })),
  },
]

const privateBannerVariants = [
  { variant: 'the sender is called userInfo', change: renameFields({ user: 'userInfo' }) },
  {
    variant: 'the sender is in another record, with userAvatar',
    change: setFields(({ user }) => ({ user: undefined, sender: user && renameFields({ avatar: 'userAvatar' })(user) })),
  },
]

const serviceBannerVariants = [
  { variant: 'the service is called customerService', change: renameFields({ service: 'customerService' }) },
  { variant: 'the shop has a record with merName', change: setFields(() => ({ merchant: { merName: '店铺的名字' } })) },
]

const quoteCountVariants = [
  {
    variant: 'the count has its other names, and is a string',
    change: setFields(({ unread_count, version }) => ({
      unread_count: undefined,
      version: undefined,
      total_unread_count: toText(unread_count),
      snapshot_version: toText(version),
    })),
  },
]

const forFrames = (frame, variants) => variants.map(variant => ({ frame, ...variant }))

const uploadVariants = [
  {
    variant: 'the URL is called path',
    change: setFields(({ src, path, url }) => ({ src: undefined, url: undefined, path: src ?? path ?? url })),
  },
  {
    variant: 'the URL is called url',
    change: setFields(({ src, path, url }) => ({ src: undefined, path: undefined, url: src ?? path ?? url })),
  },
]

export default [
  ...forHistory('chat/group/message/list', [...messageVariants, ...quoteVariants, ...senderVariants]),
  ...forHistory(
    'service/historyV2/*',
    messageVariants.filter(({ variant }) => !/product|goods|listing|wish/.test(variant)),
  ),
  ...forHistory('service/mer_history/*', newMessageVariants.slice(0, 5)),
  ...groupVariants.map(variant => ({ call: 'chat/group/info', ...variant })),
  ...memberVariants.map(variant => ({ call: 'chat/group/member/list', ...variant })),
  ...muteVariants.map(variant => ({ call: 'chat/group/mute/status', ...variant })),
  ...noticeVariants.map(variant => ({ call: 'chat/group/notice/latest', ...variant })),
  ...contactVariants.map(variant => ({ call: 'contact/detail', ...variant })),
  ...chatPartnerVariants.map(variant => ({ call: 'service/user_info/*', ...variant })),
  ...savedContactVariants.flatMap(variant => [
    { call: 'contact/remark-name/save', ...variant },
    { call: 'contact/reliability/save', ...variant },
  ]),
  ...goodsVariants.map(variant => ({ call: 'product/detail/*', ...variant })),
  { call: 'upload/image', ...uploadVariants[0] },
  ...uploadVariants.map(variant => ({ call: 'upload/video', ...variant })),
  {
    call: 'user/notice/supply-quote/read',
    variant: 'the counts are strings',
    change: changeField(
      'snapshot',
      setFields(({ unread_count, version }) => ({ unread_count: toText(unread_count), version: toText(version) })),
    ),
  },
  ...noticeCountVariants.map(variant => ({ call: 'user/notice/count', ...variant })),
  ...quickReplyVariants.flatMap(variant => [
    { call: 'chat/quick-reply/list', ...variant },
    { call: 'chat/quick-reply/user/list', ...variant },
  ]),
  ...offerVariants.map(variant => ({ call: 'chat/group/supply/quote/user_list', ...variant })),
  ...forFrames('group_chat', [...newMessageVariants, ...newGroupMessageVariants, ...groupBannerVariants, ...removalMessageVariants]),
  ...forFrames('u_user_chat', [...newMessageVariants, ...newPrivateMessageVariants, ...privateBannerVariants]),
  ...forFrames('service_chat', [...newMessageVariants, ...newServiceMessageVariants, ...serviceBannerVariants]),
  ...forFrames('send_chat', newMessageVariants),
  ...forFrames('revoke', withdrawalVariants),
  ...forFrames('group_member_removed', removalVariants),
  ...forFrames('group_notice', noticeFrameVariants),
  ...forFrames('group_chat_list_delete', conversationRemovalVariants),
  ...forFrames('supply_quote_count', quoteCountVariants),
  ...forFrames('err_tip', errorTipVariants),
  ...forFrames('', refusalVariants),
]

const authorReason = 'getAuthorId in src/domain/messages/sender.ts: in chats with a merchant, uid is the customer'
const listingReader = 'readListingCard in src/domain/messages/market/listing.ts'
const innerFrames = { 'the message is wrapped in another frame': 'readFrame in src/api/frames.ts' }

/** Variants that the coercers (`session/coerceReply.ts`) don't support, and what reads them instead. */
export const unsupported = {
  'chat/group/member/list': {
    'the picture is called user_avatar and is on the member': 'readMember in src/domain/groups/members.ts',
  },
  'chat/group/message/list': {
    'only senderUid identifies the author': authorReason,
    'the goods are a record in msn': 'readGoodsCard in src/domain/messages/market/goods.ts',
    'a listing is encoded as JSON twice': listingReader,
    'a listing has wrappers and second names': listingReader,
    'a listing is beside an empty msn': listingReader,
    'a wish is in wanttoBuy': listingReader,
  },
  'contact/detail': {
    'reliability is a percentage in a string': 'readContact in src/domain/people/contact.ts makes stars of it',
  },
  'frame group_chat': {
    ...innerFrames,
    'the sender is called senderNickname': 'getBannerSenderName in src/domain/messages/sender.ts',
  },
  'frame u_user_chat': innerFrames,
  'frame service_chat': innerFrames,
  'frame send_chat': innerFrames,
}
