/*
 * Reads the local server's sources, collects the sentences that it can refuse with, and checks
 * which of them each function of the two refusals modules accepts. The files are parsed once while
 * this module loads, and the tests then only filter the result. A test fails both when a function
 * accepts a sentence that isn't listed and when a listed one is no longer found or accepted.
 */
import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { expect, test } from 'vitest'
import * as general from '@/session/refusals'
import * as special from './refusals'

/**
 * The type of `accepted` is built from these keys, so a new function in either module needs an
 * entry there before the types check.
 */
const refusals = { ...general, ...special }

/** The calls, functions and values in which the local server writes the sentences of its refusals. */
const SOURCES =
  /^(refuse|get\w+(Reason|Error)|message|findGroupWithRole|removeMembers|saveUpload|obstacles|requiredAccountFields)$/

/**
 * A call is named by the text of its callee, so `refuse(…)` matches `SOURCES` but `x.refuse(…)`
 * doesn't. Other nodes give their own name, such as a function, a variable or the property in
 * `message: '…'`. Nodes without a name give an empty text, which `SOURCES` never matches.
 */
function getName(node: ts.Node) {
  if (ts.isCallExpression(node)) return node.expression.getText()
  return (node as ts.FunctionDeclaration).name?.getText() ?? ''
}

/** The sentences in a file of the local server. `…` stands for an inserted value. */
function readSentences(file: string) {
  const sentences: string[] = []
  // `isInSource` is handed down the tree: inside a matching call or function every nested text
  // counts, so both branches of a conditional argument are collected.
  function visit(node: ts.Node, isInSource: boolean) {
    const isSource = isInSource || SOURCES.test(getName(node))
    if (isSource && ts.isStringLiteralLike(node)) sentences.push(node.text)
    // A template with the texts "只剩" and "件" around a value becomes "只剩…件". Templates without
    // inserted values are already covered by the check for literals above.
    if (isSource && ts.isTemplateExpression(node))
      sentences.push([node.head, ...node.templateSpans.map(({ literal }) => literal)].map(({ text }) => text).join('…'))
    ts.forEachChild(node, child => visit(child, isSource))
  }
  // The `true` sets parent nodes, which `getText()` in `getName` needs to find the source text.
  // The path is relative to the working directory, so the tests must start in the folder that
  // contains `server`.
  visit(ts.createSourceFile(file, readFileSync(`server/${file}`, 'utf8'), ts.ScriptTarget.Latest, true), false)
  return sentences
}

/**
 * The paths are relative to `server`, in the form that `files` in `accepted` uses, such as
 * `supply/cards.ts`. The lookbehind leaves out `.test.ts` files.
 */
const serverFiles = readdirSync('server', { recursive: true, encoding: 'utf8' }).filter(
  file => /(?<!\.test)\.ts$/.test(file) && !file.startsWith('world/seed/'),
)
const sentencesByFile = new Map(serverFiles.map(file => [file, readSentences(file)]))

/**
 * All sentences that each function accepts. Some functions only get the refusals of a few endpoints: these are in the
 * `files`. If this fails after a change of the server, look whether the function should know the new sentence, and
 * write it here.
 */
const accepted: Record<
  Exclude<keyof typeof refusals, 'hasText' | 'isFinalRefusal'>,
  { files?: string[]; sentences: string }
> = {
  asksToRetry: {
    sentences:
      '服务器开小差了，请稍后再试 发送太频繁，请…秒后再试 微信授权失败，请重试 验证已过期，请重试 没有对齐，请再试一次 群聊消息版本已更新，请刷新后重试 入口已变更，请刷新后重试',
  },
  isUnavailableError: {
    sentences: `
    “…”只剩…件 “…”已下架 “…”已售罄 “…”已申请过退款 产品不存在 仅会员可查看其他人的报价 优惠券不存在 优惠券已过期 会员套餐已下架 会话不存在
    你已不在该群聊中 信息不存在或已删除 充值订单不存在 公告不存在 内容不存在 内容不存在或已删除 分类不存在 切换的账号不存在 卡片不存在 卡片不存在或已失效
    卡片已关闭或已失效 反馈不存在 发票抬头不存在 口令已失效 只剩…件 只有店主可以管理这家店铺 只有群主可以操作 只有群主和管理员可以操作 只能删除自己的留言
    只能删除自己的评论 只能撤回自己发送的消息 只能操作自己发布的卡片 只能管理自己发布的内容 品类不存在 商品不存在 商品不存在或已下架 商品已下架 商品已兑完
    商家还没有发货 商户不存在 地址不存在 套餐不存在 套餐不存在或已下架 套餐已售罄 套餐已结束 套餐里没有这件商品 已下架 库存不足，只剩…件 店铺不存在 店铺还没有装修
    开通会员可查看联系方式 开通有效企业会员后才可管理和分配名额 引用消息不存在 引用消息已撤回 快捷消息不存在 您不在该群聊中 您不是该店铺的客服 您没有权限@所有人
    报价不存在 接口不存在：… 收货地址不在配送区域 文档不存在 标签不存在 每次限购…件 没有这笔待付款的订单 活动已结束 消息不存在 消息已撤回或删除 消息类型不存在：…
    用户不存在 申请不存在 留言不存在或已删除 登录已失效，请重新登录 登录已过期，请重新授权 的这个规格已下架 群聊不存在或已解散 联系人不存在 订单不存在
    订单不存在或已取消 订单信息已过期，请重新确认 订单已关闭 订单已关闭，请重新下单 订单已取消 订单已取消，请重新下单 订单当前不能申请退款 订单当前不能申请退货
    订单还没有发货 评论功能需开通会员 评论已删除 该…已下架或不存在 该优惠券为会员专享，开通会员后可领取 该信息已下架，不能留言了 该团已结束，可以自己开团
    该成员不在群聊中 该消息已撤回 该用户还没有联系过店铺 该群聊已解散 该询价已失效 购买或开通会员后可下载 购物车里没有这件商品 资讯不存在 还没有退回商品
    这个规格已下架，请重新选择 这些商品已提交过订单或已移出购物车，请到“我的订单”查看 这些商品已申请过退款 远程服务需要单独购买 退款单不存在 问题不存在 页面不存在
    预售和拼团商品需要单独购买 预测不存在 验证码已失效，请重新获取`,
  },
  /** The last two are replies to an admin about others. No caller gets them. */
  isMembershipError: {
    files: ['groups.ts', 'groupMessages.ts'],
    sentences:
      '你已不在该群聊中 你已被移出群聊 你已退出群聊 群聊不存在或已解散 该群聊已解散 不能移出群主或自己 该成员不在群聊中',
  },
  isGroupDissolvedError: { files: ['groups.ts'], sentences: '群聊不存在或已解散 该群聊已解散' },
  isGroupFullError: { files: ['groups.ts'], sentences: '该群人数已满' },
  isMessageGoneError: {
    files: ['groupMessages.ts'],
    sentences: '引用消息不存在 引用消息已撤回 消息已撤回或删除 该询价已有报价，不能撤回',
  },
  isQuotedMessageError: {
    sentences: '不能引用系统消息 引用回复仅支持文字或图片消息 引用消息不存在 引用消息不属于当前群 引用消息已撤回',
  },
  isQuotedMessageWithdrawnError: { sentences: '引用消息已撤回' },
  isQuotedMessageDeletedError: { sentences: '引用消息不存在' },
  isMentionAllError: { sentences: '您没有权限@所有人' },
  isOffSaleError: {
    files: ['goods.ts', 'trade.ts'],
    sentences:
      '优惠券不存在 信息不存在或已删除 商品不存在 商品不存在或已下架 留言不存在或已删除 该…已下架或不存在 该信息已下架，不能留言了',
  },
  isCardClosedError: { files: ['supply/cards.ts', 'supply/legacyCards.ts'], sentences: '卡片已关闭或已失效' },
  isCardExpiredError: { files: ['supply/cards.ts', 'supply/legacyCards.ts'], sentences: '卡片已关闭或已失效' },
  isCardReplacedError: { files: ['supply/quotes.ts'], sentences: '入口已变更，请刷新后重试' },
  isStaleError: {
    files: ['supply/cards.ts', 'supply/management.ts'],
    sentences: '卡片不存在 卡片已关闭或已失效 群聊消息版本已更新，请刷新后重试',
  },
  isMembersOnlyError: { sentences: '仅会员可查看其他人的报价' },
}

test.each(Object.entries(accepted))('%s knows its sentences', (name, { files = serverFiles, sentences }) => {
  const isKnown = refusals[name as keyof typeof accepted]
  // A set, because several places can write the same sentence. The status is 400 since
  // `isMembersOnlyError` accepts no other.
  const found = new Set(
    files.flatMap(file => sentencesByFile.get(file)!).filter(message => isKnown({ status: 400, message })),
  )
  // The list is split at whitespace, so its line breaks and order don't matter, but a sentence
  // can't contain a space and none may be listed twice.
  expect([...found].sort()).toEqual(sentences.trim().split(/\s+/).sort())
})

test("only the status 400 can mean that others' quotes are for members", () => {
  expect(refusals.isMembersOnlyError({ status: 403, message: '仅会员可查看其他人的报价' })).toBe(false)
})
