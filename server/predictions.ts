import type {
  CategoryOpinionRecord,
  MarketPredictionRecord,
  OpinionRecordsReply,
  PredictionPowerRecord,
  PredictionRecordsReply,
  VoteRecord,
} from '@/api/predictions'
import { createRoutes, toMarketPage, refuse } from './routes'
import type { Call } from './routes'
import type { World } from './world'
import { changeBeans } from './world/beans'
import { findProduct, priceOf } from './world/market'
import { categoryVotes, getPastVotes, questionsOf, getShare, getCurrentVotes } from './world/predictions'
import type { Question, Vote } from './world/predictions'
import { categories } from './world/seed/market'
import { createQuestionTitle } from './world/seed/predictions'
import { parseTime, formatTime } from './world/time'

export const routes = createRoutes()

/** Beans that a user pays to ask a question. */
const QUESTION_COST = 100

const findCategory = (code: unknown) => categories.find(category => category.code === code)
const findQuestion = ({ world, params }: Pick<Call, 'world' | 'params'>) =>
  questionsOf(world).find(({ id }) => id === Number(params.id)) ?? refuse('预测不存在')

function readStake(beans: unknown) {
  if (!Number.isSafeInteger(beans) || Number(beans) < 1) refuse('请输入整数数量')
  return Number(beans)
}

const voteState = ({ votes, until }: Question, uid?: number) => {
  const yes_pct = getShare(votes, 'yes')
  return {
    yes_pct,
    no_pct: 100 - yes_pct,
    my_side: votes.findLast(vote => vote.uid === uid)?.side ?? ('' as const),
    target_time: formatTime(until),
  }
}

const voteRecord = (
  world: World,
  { uid, side, beans, created_at }: Vote<VoteRecord['side']>,
  index: number,
): VoteRecord => ({
  id: index + 1,
  nickname: world.people.get(uid)?.nickname ?? '',
  avatar: world.people.get(uid)?.avatar ?? '',
  side,
  cost_beans: beans,
  created_at: formatTime(created_at),
})

/** Newest first. Ids follow the order of the votes. */
const voteRecords = (world: World, votes: readonly Vote<VoteRecord['side']>[]) =>
  votes
    .map((vote, index) => ({ vote, index }))
    .sort((one, other) => other.vote.created_at - one.vote.created_at || other.index - one.index)
    .map(({ vote, index }) => voteRecord(world, vote, index))

// Questions about prices

/** Questions of a category that have no result yet. */
routes.public.get<{ category_name: string; list: MarketPredictionRecord[] }>(
  'viz/market/predictions',
  ({ world, user, query }) => ({
    category_name: findCategory(query.category)?.name ?? '',
    list: questionsOf(world)
      .filter(
        ({ product_code, wasReached }) =>
          wasReached === undefined && findProduct(world, product_code)?.category === query.category,
      )
      .map(question => ({
        id: question.id,
        title: question.title,
        avatar: world.people.get(question.uid)?.avatar ?? '',
        ...voteState(question, user?.uid),
      })),
  }),
)

routes.public.get<PredictionRecordsReply>('viz/market/predictions/:id/records', call => {
  const question = findQuestion(call)
  const list = voteRecords(call.world, question.votes)
  return { title: question.title, ...voteState(question, call.user?.uid), list, total: list.length }
})

routes.post('viz/user/market/predictions', ({ world, user, body }) => {
  const product = findProduct(world, body.product_code) ?? refuse('产品不存在')
  const price = Number(body.target_price)
  if (!(price > 0)) refuse('请输入有效价格')
  const until = parseTime(String(body.target_time))
  if (!(until > world.now())) refuse('截止时间需晚于当前时间')
  const expectsRise = price >= priceOf(product)
  const title = createQuestionTitle(product.name, until, expectsRise, price)
  changeBeans(world, user, -QUESTION_COST, { tag: '发起预测', title })
  const storedQuestions = questionsOf(world)
  storedQuestions.unshift({
    id: Math.max(...storedQuestions.map(({ id }) => id)) + 1,
    uid: user.uid,
    product_code: product.code,
    title,
    price,
    expectsRise,
    from: world.now(),
    until,
    votes: [],
  })
})

routes.post('viz/user/market/predictions/:id/vote', call => {
  const { world, user, body } = call
  const question = findQuestion(call)
  if (question.until < world.now()) refuse('该预测已截止')
  const beans = readStake(body.beans)
  const side = body.side === 'no' ? 'no' : 'yes'
  changeBeans(world, user, -beans, {
    tag: '参与预测',
    title: question.title,
    side: side === 'no' ? '不能' : '能',
    result: '待开奖',
  })
  question.votes.push({ uid: user.uid, side, beans, created_at: world.now() })
})

// Votes on categories

const findCategoryVotes = ({ world, params }: Pick<Call, 'world' | 'params'>) =>
  categoryVotes.of(world).get(params.code!) ?? refuse('分类不存在')

routes.public.get<CategoryOpinionRecord>('viz/market/categories/:code/prediction', call => {
  const votes = findCategoryVotes(call)
  const countBeans = (side: string) => votes.reduce((sum, vote) => sum + (vote.side === side ? vote.beans : 0), 0)
  const bull_pct = getShare(votes, 'bull')
  return {
    category_name: findCategory(call.params.code)!.name,
    bull_pct,
    bear_pct: 100 - bull_pct,
    bull_beans: countBeans('bull'),
    bear_beans: countBeans('bear'),
  }
})

routes.public.get<OpinionRecordsReply>('viz/market/categories/:code/prediction-records', call => {
  const { world, params, query } = call
  const rows = voteRecords(world, findCategoryVotes(call)).filter(({ side }) => side === query.side)
  return { category_name: findCategory(params.code)!.name, ...toMarketPage(rows, query) }
})

routes.post('viz/user/market/categories/:code/predict', call => {
  const { world, user, params, body } = call
  const votes = findCategoryVotes(call)
  const beans = readStake(body.beans)
  const side = body.side === 'bear' ? 'bear' : 'bull'
  const title = `猜${findCategory(params.code)!.name}涨跌赢算力豆`
  changeBeans(world, user, -beans, {
    tag: '参与预测',
    title,
    side: side === 'bear' ? '看跌' : '看涨',
    result: '待开奖',
  })
  votes.push({ uid: user.uid, side, beans, created_at: world.now() })
})

/** All votes of the user on questions, newest first. Votes on categories never get a result, and aren't included. */
const getAllVotes = (world: World, user: Call['user']) => [
  ...getCurrentVotes(world, user),
  ...getPastVotes(world, user),
]

/** Percentage of correct predictions. */
export function getPredictionPower(world: World, user: Call['user']) {
  const decidedVotes = getAllVotes(world, user).filter(({ won }) => won !== undefined)
  return decidedVotes.length
    ? Math.round((decidedVotes.filter(({ won }) => won).length / decidedVotes.length) * 100)
    : 0
}

function getResultStatus(won?: boolean) {
  if (won === undefined) return 'pending'
  return won ? 'win' : 'lose'
}

routes.get<PredictionPowerRecord>('viz/user/market/prediction-power', ({ world, user }) => {
  questionsOf(world) // settles ended questions
  const votes = getAllVotes(world, user)
  const decidedVotes = votes.filter(({ won }) => won !== undefined)
  const power = getPredictionPower(world, user)
  const wins = decidedVotes.filter(({ won }) => won).length
  return {
    prediction_power: power,
    summary: {
      total: decidedVotes.length,
      win_count: wins,
      lose_count: decidedVotes.length - wins,
      win_rate: power,
      lose_rate: decidedVotes.length && 100 - power,
    },
    records: votes.map(({ title, side, won, created_at }, index) => ({
      id: `${index + 1}`,
      title,
      side,
      result_status: getResultStatus(won),
      created_at: formatTime(created_at),
    })),
  }
})
