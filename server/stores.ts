/*
 * Serves the public pages of shops, the following of shops, and the applications of users who want
 * to open one. Shop pages combine the merchant, its shop and its products, and most lookups go
 * through `findShop`, which refuses unknown ids. Applications are stored in one list: users create
 * and update their own through `readApplication`, which validates the whole form, and a handler
 * that runs every second approves new ones after a delay. Following changes both the user's set
 * and the shop's follower count, which must stay in step.
 */
import type { DecorationLayout } from '@/api/decoration'
import type { GoodsPage, StoreType } from '@/api/goods'
import type { ListedStore, MerchantCategory, MerchantIntention, StoreApplication, StoreDetail } from '@/api/stores'
import { readPhone, redeemSmsCode } from './auth'
import { fillLayout } from './decoration'
import { findGoods, goodsPage, goodsComparators, storeTypeFilters, toGoodsItem, shopRecord } from './goods'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Call, JsonObject } from './routes'
import type { World } from './world'
import { applicantTypes, applicationsOf, approveApplication, merchantCategories } from './world/applications'
import type { MerchantApplication } from './world/applications'
import type { Product } from './world/goods'
import { merchantFieldsOf } from './world/merchantFields'
import { seedStoreDesigns } from './world/seed/storeDesigns'
import { followedShops, shopOf, shopsOf } from './world/shops'
import { formatTime } from './world/time'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/**
 * Accepts a number or numeric text. An unknown type gives an empty name instead of an error.
 */
const getTypeName = (type_id: unknown) =>
  applicantTypes.find(({ mer_type_id }) => mer_type_id === Number(type_id))?.type_name ?? ''

/**
 * `refuse` throws, so callers always get a shop. An id that isn't a number becomes NaN, which
 * matches no shop.
 */
const findShop = (world: World, id: unknown) => shopsOf(world).get(Number(id)) ?? refuse('店铺不存在')

/**
 * Also serves the page of a chat with customer service. The platform's own merchant has no shop: `shopOf` returns an
 * empty one.
 */
routes.public.get<StoreDetail>('store/detail/:id', ({ world, user, params }) => {
  const { mer_id, mer_name, mer_avatar } = world.merchants.get(Number(params.id)) ?? refuse('店铺不存在')
  const { score, place, created_at, certificates, merchant_tags, services_type, service_phone, mer_info, mer_address } =
    shopOf(world, mer_id)
  const { is_trader, type_id, care_count, product_count } = shopRecord(world, mer_id)
  return {
    mer_id,
    mer_name,
    mer_avatar,
    mer_banner: '/art/photo-racks.svg',
    is_trader,
    type_id,
    type_name: getTypeName(type_id),
    merchant_tags,
    is_margin: merchant_tags.includes('gold_supplier') ? 10 : 0, // 10: has paid a deposit
    care: user !== undefined && followedShops(world, user.uid).has(mer_id),
    care_count,
    product_count,
    product_score: score,
    postage_score: score - 0.1,
    service_score: Math.min(5, score + 0.1),
    services_type,
    service_phone,
    mer_info,
    mer_address,
    ...(place && { lat: place[0], long: place[1] }),
    create_time: formatTime(created_at),
    isset_certificate: certificates.length ? 1 : 0,
  }
})

/** Recommended products first, then by the merchant's `sort`. */
const createRecommendedFirstComparator = (world: World) => (one: Product, other: Product) => {
  // A positive result puts `other` first: if only `other` is recommended, the first difference is
  // 1 - 0 = 1. Each later criterion counts only when the ones before it are equal, so sales decide
  // last.
  const [firstFields, secondFields] = [merchantFieldsOf(world, one), merchantFieldsOf(world, other)]
  return (
    Number(secondFields.is_good) - Number(firstFields.is_good) ||
    secondFields.sort - firstFields.sort ||
    goodsComparators.sales!(one, other)
  )
}

// An `order` without a comparator falls back to the recommended order instead of failing.
routes.public.get<GoodsPage>('store/goods/:id', ({ world, params, query }) => {
  const { mer_id } = findShop(world, params.id)
  return goodsPage(
    world,
    findGoods(world, { mer_id: String(mer_id) }).sort(
      goodsComparators[query.order ?? ''] ?? createRecommendedFirstComparator(world),
    ),
    query,
  )
})

routes.public.get<string[]>('store/certificate/:id', ({ world, params }) => findShop(world, params.id).certificates)

const designs = worldState('store designs', seedStoreDesigns)

// Refuses in two cases: the shop doesn't exist, or it exists but has no design.
routes.public.get<DecorationLayout>('store/diy/:id', ({ world, params }) =>
  fillLayout(world, designs.of(world).get(findShop(world, params.id).mer_id) ?? refuse('店铺还没有装修')),
)

routes.post('store/follow/:id', ({ world, user, params }) => {
  const shop = findShop(world, params.id)
  const followed = followedShops(world, user.uid)
  // Must run before the shop is added to the set. Following twice then succeeds both times but
  // counts one follower.
  if (!followed.has(shop.mer_id)) shop.followers += 1
  followed.add(shop.mer_id)
  return reply('关注成功')
})

routes.post('store/unfollow/:id', ({ world, user, params }) => {
  // `delete` returns true only if the user followed the shop, so repeated requests don't lower the
  // count again. Ids of shops that the user doesn't follow, even unknown ones, get the same reply.
  if (followedShops(world, user.uid).delete(Number(params.id))) shopOf(world, Number(params.id)).followers -= 1
  return reply('已取消关注')
})

/**
 * Each entry takes the world first, because sorting by sales has to look up products that the
 * listed record doesn't contain.
 */
const shopComparators: Record<string, (world: World) => (one: ListedStore, other: ListedStore) => number> = {
  sales: world => (one, other) => salesOf(world, other.mer_id) - salesOf(world, one.mer_id),
  score: () => (one, other) => Number(other.product_score) - Number(one.product_score),
}

const salesOf = (world: World, mer_id: number) =>
  findGoods(world, { mer_id: String(mer_id) }).reduce((sum, { sales }) => sum + sales, 0)

routes.public.get<{ list: ListedStore[]; count: number }>('store/lst', ({ world, query }) => {
  const searchText = toTrimmedText(query.keyword).toLowerCase()
  // The conditions must all hold, and a parameter that is left out doesn't filter. A `store_type`
  // without a filter matches no shop, because the optional call gives undefined. The result is
  // ordered by score, then by followers, before it becomes records.
  const stores = [...shopsOf(world).values()]
    .filter(
      shop =>
        world.merchants.get(shop.mer_id)!.mer_name.toLowerCase().includes(searchText) &&
        (!query.store_type || storeTypeFilters[query.store_type as StoreType]?.(shop)) &&
        (!query.merchant_category_id || shop.merchant_category_id === Number(query.merchant_category_id)),
    )
    .sort((one, other) => other.score - one.score || other.followers - one.followers)
    .map(({ mer_id, type_id }): ListedStore => ({
      ...shopRecord(world, mer_id),
      type_name: getTypeName(type_id),
      showProduct: findGoods(world, { mer_id: String(mer_id) })
        .sort(createRecommendedFirstComparator(world))
        .slice(0, 3)
        .map(product => ({
          product_id: product.product_id,
          image: product.image,
          price: String(toGoodsItem(world, product).price),
        })),
    }))
  const createComparator = shopComparators[query.order ?? '']
  // Sorting is stable, so shops with equal sales or scores keep the order from above.
  if (createComparator) stores.sort(createComparator(world))
  // Paging comes last, so `count` covers all matching shops and the order holds across pages.
  return paged(stores, query)
})

// Merchant applications

routes.public.get<{ mer_type_id: number; type_name: string }[]>('store/type/lst', () => applicantTypes)
routes.public.get<MerchantCategory[]>('store/category/lst', () => merchantCategories)

const LOGIN_URL = 'https://mer.orvane.example/login'
/** Only approved applications (`status` 1) have an account to log in with. */
const loginUrlOf = ({ status }: MerchantApplication) => (status === 1 ? LOGIN_URL : '')

/** Without the ID card number, which only the details contain. */
routes.get<{ list: StoreApplication[] }>('store/application/lst', ({ world, user, query }) => ({
  list: paged(
    applicationsOf(world).filter(({ uid }) => uid === user.uid),
    query,
  ).list.map(application => ({
    status: application.status,
    mer_id: application.mer_id,
    mer_intention_id: application.mer_intention_id,
    mer_name: application.mer_name,
    type_name: getTypeName(application.mer_type_id),
    category_name:
      merchantCategories.find(({ merchant_category_id }) => merchant_category_id === application.merchant_category_id)
        ?.category_name ?? '',
    create_time: formatTime(application.created_at),
    fail_msg: application.fail_msg,
    phone: application.phone,
    login_url: loginUrlOf(application),
  })),
}))

/**
 * Compares the owner as well as the id, so another user's application is refused with the same
 * message as one that doesn't exist.
 */
const findOwnApplication = ({ world, user, params }: Pick<Call, 'world' | 'user' | 'params'>) =>
  applicationsOf(world).find(
    ({ uid, mer_intention_id }) => uid === user.uid && mer_intention_id === Number(params.id),
  ) ?? refuse('申请不存在')

routes.get<MerchantIntention>('store/application/detail/:id', call => {
  const application = findOwnApplication(call)
  // Takes out the internal fields and returns the rest, including the ID card number, which the
  // applicant needs to see when editing.
  const { uid: _uid, mer_intention_id: _id, created_at: _time, ...fields } = application
  return { ...fields, login_url: loginUrlOf(application) }
})

/**
 * Validates the form for both creating and updating, and returns the fields to store without
 * storing them. An update passes its own `mer_intention_id`, so that keeping the same name doesn't
 * count as a conflict.
 */
function readApplication(world: World, body: JsonObject, mer_intention_id?: number) {
  const readText = (field: string) => toTrimmedText(body[field])
  const phone = readPhone(body.phone)
  const category =
    merchantCategories.find(one => one.merchant_category_id === Number(body.merchant_category_id)) ??
    refuse('请选择商户分类')
  const type = applicantTypes.find(one => one.mer_type_id === Number(body.mer_type_id)) ?? refuse('请选择店铺类型')
  if (!readText('mer_name') || readText('mer_name').length > 30) refuse('商户名称为 1 到 30 个字')
  if (!readText('name') || !readText('card_id')) refuse('请填写姓名和身份证号码')
  // A name is taken if a merchant or another application has exactly the same one after trimming.
  // Upper and lower case count as different.
  const isTaken =
    [...world.merchants.values()].some(({ mer_name }) => mer_name === readText('mer_name')) ||
    applicationsOf(world).some(
      one => one.mer_name === readText('mer_name') && one.mer_intention_id !== mer_intention_id,
    )
  if (isTaken) refuse('这个商户名称已被使用')
  // Stays behind the other checks: a form that they refuse never gets as far as redeeming its
  // code.
  redeemSmsCode(world, phone, body.code)
  // The values restart the review: an updated application is pending again, loses its old failure
  // message and gets a new time. `images` that isn't an array becomes an empty list, and more than
  // 10 entries are cut off.
  return {
    mer_name: readText('mer_name'),
    name: readText('name'),
    card_id: readText('card_id'),
    phone,
    merchant_category_id: category.merchant_category_id,
    mer_type_id: type.mer_type_id,
    images: (Array.isArray(body.images) ? body.images : []).map(String).slice(0, 10),
    status: 0 as const, // under review
    fail_msg: '',
    created_at: world.now(),
  }
}

routes.post('store/application/create', ({ world, user, body }) => {
  const storedApplications = applicationsOf(world)
  // One above the highest id: 3 and 7 give 8. The 0 makes the first id 1 when the list is empty.
  const mer_intention_id = Math.max(0, ...storedApplications.map(one => one.mer_intention_id)) + 1
  // Puts the newest application first, an order that the list route keeps. `readApplication` runs
  // before the insertion, so a refused form leaves the list unchanged.
  storedApplications.unshift({
    mer_intention_id,
    uid: user.uid,
    mer_id: 0 /* no shop yet */,
    ...readApplication(world, body),
  })
  return reply('提交成功')
})

routes.post('store/application/update/:id', call => {
  const application = findOwnApplication(call)
  if (application.status === 1) refuse('申请已通过，不能再修改')
  // The form is read completely before anything is assigned, so a refusal keeps the old
  // application intact. `uid`, `mer_id` and the id survive because the returned fields don't
  // contain them.
  Object.assign(application, readApplication(call.world, call.body, application.mer_intention_id))
  return reply('提交成功')
})

/** Seconds until the simulated review. */
const REVIEW_SECONDS = 45

routes.everySecond(({ world }) => {
  for (const application of applicationsOf(world)) {
    // Applications of the seed data stay under review.
    const isNew = application.status === 0 && application.created_at >= world.startedAt
    // Handlers run about once a second, so approval comes on the first run at least 45 seconds
    // after submission. An update in the meantime resets `created_at` and the wait starts again.
    if (isNew && world.now() - application.created_at >= REVIEW_SECONDS) approveApplication(world, application)
  }
})
