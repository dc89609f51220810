/*
 * Turns the short product seeds of the catalogue into categories, products with variants,
 * activities and bundles. `seedGoods` walks the catalogue first, because the later lists refer to
 * its lowest categories by name, and makes the bundles last, because they look up finished
 * products. `makeProduct` merges a seed with defaults and calls `makeSkus` and `makeActivity` for
 * the parts that depend on choices or a sale. Seeds state prices in yuan, the results are in
 * cents, and times are in seconds relative to `now`.
 */
import type { Activity, Bundle, Category, Goods, Product, ProductType, Sku } from '../goods'
import { bundleSeeds, catalogue, moreGoods, specialGoods } from './catalogue'
import type { ProductSeed } from './catalogue'

const art = (picture: string) => `/art/${picture}.svg`
/**
 * Rounding is needed because 19.99 * 100 is slightly less than 1999 in floating point.
 */
const toCents = (price: number) => Math.round(price * 100)

/**
 * A presale paid in full and one with a deposit share type 2. `presell_type` in the activity tells
 * them apart. Products without a sale have type 0.
 */
const productTypes = { flash: 1, presale: 2, deposit: 2, group: 4 } as const satisfies Record<string, ProductType>

export function seedGoods(now: number): Goods {
  const categories: Category[] = []
  const products = new Map<number, Product>()
  /** Categories of the lowest level by name. They contain the products. */
  const leaves = new Map<string, Category>()
  // One counter serves all three levels, in the order of creation: a category, its first section,
  // then the leaves of that section. Inserting a category shifts the ids of those after it.
  let lastCategoryId = 0
  const createCategory = (cate_name: string, pic = ''): Category => ({ store_category_id: ++lastCategoryId, cate_name, pic, children: [] })
  const addProduct = (seed: ProductSeed, leaf: Category) => {
    // Gets `gpu` back from `/art/goods-gpu.svg`, as `makeProduct` adds the prefix itself. The leaf
    // must have such a picture, or this throws.
    const categoryPicture = /goods-(.+)\.svg/.exec(leaf.pic)![1]
    // Ids count up from 1 without gaps, since nothing is removed. The layouts name products such
    // as 16 and 53 by number, so new seeds are best added where they don't shift those. A picture
    // in the seed replaces that of the category.
    const product = makeProduct(products.size + 1, { picture: categoryPicture, ...seed }, leaf, now)
    products.set(product.product_id, product)
  }

  for (const [name, ...sections] of catalogue) {
    const topCategory = createCategory(name)
    categories.push(topCategory)
    for (const [section, ...sectionLeaves] of sections) {
      const subcategory = createCategory(section)
      topCategory.children.push(subcategory)
      for (const [leafName, picture, ...goods] of sectionLeaves) {
        const leaf = createCategory(leafName, art(`goods-${picture}`))
        subcategory.children.push(leaf)
        // If a name occurs twice, the first leaf receives the goods that are added by name below.
        if (!leaves.has(leafName)) leaves.set(leafName, leaf)
        for (const seed of goods) addProduct(seed, leaf)
      }
    }
  }
  // The keys must be names of leaves that exist by now. A misspelled one fails in `addProduct`.
  for (const [leaf, rows] of Object.entries(moreGoods)) {
    for (const [name, price, shop] of rows) addProduct({ name, price, shop, warranty: 1 }, leaves.get(leaf)!)
  }
  for (const { leaf, goods } of specialGoods) addProduct(goods, leaves.get(leaf)!)

  return { categories, products, bundles: makeBundles([...products.values()], now) }
}

/** What a product has unless its seed says otherwise. Depends only on the id, so that it is the same on every start. */
const getDefaults = (product_id: number) =>
  ({
    info: ['当日发货', '支持验机', '量大可谈', '附测试报告'][product_id % 4]!,
    brand: '',
    filterValues: {},
    choices: {} as NonNullable<ProductSeed['choices']>,
    warranty: 0,
    postage: 0,
    tax: 1,
    limits: [0, 0], // 0: no limit
    browse: 60 + ((product_id * 137) % 2900),
    sales: 12 + ((product_id * 61) % 900),
    commission: 0,
    photos: ['photo-boxes'],
  }) satisfies Partial<ProductSeed>

function makeProduct(product_id: number, seed: ProductSeed, leaf: Category, now: number): Product {
  // The seed is spread last and wins. A key set to `undefined` explicitly would override its
  // default, too.
  const fields = { ...getDefaults(product_id), ...seed }
  const { name, brand, filterValues, choices, warranty, photos, sale } = fields
  const [once_min_count, once_max_count] = fields.limits
  const image = art(`goods-${seed.picture}`)
  // Parameters in the seed replace the derived ones as a whole. Otherwise an empty brand or a
  // warranty of 0 adds no row, because spreading '' or 0 adds nothing.
  const params = seed.params ?? { ...(brand && { 品牌: brand }), ...filterValues, ...(warranty && { 质保: `${warranty}年` }) }

  return {
    product_id,
    product_type: sale ? productTypes[sale.kind] : 0,
    mer_id: seed.shop,
    cate_id: leaf.store_category_id,
    store_name: name,
    store_info: fields.info,
    image,
    slider_image: [...new Set([image, leaf.pic, ...photos.map(art)])],
    video_link: seed.video ? '/art/film-gpu.webm' : '',
    unit_name: '件',
    brand,
    attributes: Object.entries(choices).map(([attribute, options]) => ({
      name: attribute,
      values: Object.keys(options),
    })),
    skus: makeSkus(product_id, seed, image),
    filterValues,
    params: Object.entries(params).map(([param, value]) => ({ name: param, value })),
    content:
      `<p>${seed.text ?? `${name}，发货前逐件检测并贴封条，到货可当面验收。`}</p>` +
      photos.map(photo => `<p><img src="${art(photo)}" alt=""></p>`).join('<p>16:00 前付款当日发出。</p>'),
    warranty_years: warranty,
    postage: toCents(fields.postage),
    is_tax_included: fields.tax,
    once_min_count,
    once_max_count,
    sales: fields.sales,
    browse: fields.browse,
    extension: toCents(fields.commission),
    created_at: now - (((product_id * 7) % 200) + 1) * 86400,
    is_show: !seed.offShelf,
    is_remote: seed.remoteService === true,
    activity: sale && makeActivity(product_id, sale, now),
  }
}

/** All combinations of the choices. The default variant, which costs `price`, comes first. */
function makeSkus(product_id: number, seed: ProductSeed, image: string): Sku[] {
  const { price, choices = {}, stock, sale, warranty = 0, shop } = seed
  // Starting with one empty combination gives a product without choices exactly one variant.
  let combinations: { values: string[]; surcharge: number }[] = [{ values: [], surcharge: 0 }]
  for (const options of Object.values(choices)) {
    // Surcharges add up over the attributes, and the last attribute changes fastest. With
    // surcharges 0 and 500, then 0 and 200, the results are 0, 200, 500 and 700.
    combinations = combinations.flatMap(({ values, surcharge }) =>
      Object.entries(options).map(([value, extra]) => ({ values: [...values, value], surcharge: surcharge + extra })),
    )
  }
  // Each attribute needs an option with surcharge 0. Otherwise the index is -1 and there is no
  // default variant to put first.
  const defaultIndex = combinations.findIndex(({ values }) =>
    Object.values(choices).every((options, attributeIndex) => options[values[attributeIndex]!] === 0),
  )
  const stockOf = (index: number) => {
    // Between 20 and 419. Product 3 has 20 + 110 = 130 of its variant at index 1.
    if (stock === undefined) return 20 + ((product_id * 31 + index * 17) % 400)
    // With a stock of 8, the others at index 1, 2, 3 and 4 get 2, 4, 6 and 0.
    return index === defaultIndex ? stock : Math.round((stock * (index % 4)) / 4) // some variants are sold out
  }
  const skus = combinations.map(({ values, surcharge }, index): Sku => {
    const fullPrice = toCents(price + surcharge)
    // The letter in `unique` follows the order of combinations before the default is moved to the
    // front. For 999 yuan without a sale, `ot_price` is 1048.95 rounded up to 1049, and the member
    // price is 984.01 rounded down to 980. As a deposit, 10 % comes to 100.
    return {
      unique: `${product_id}${String.fromCharCode(97 + index)}`,
      values,
      price: fullPrice,
      ot_price: sale ? Math.ceil((fullPrice * 1.1) / 100) * 100 : Math.ceil((fullPrice * 1.05) / 100) * 100,
      // Some products of shop 3 are cheaper for paying members.
      ...(!sale && shop === 3 && warranty === 3 && { svip_price: Math.floor((fullPrice * 0.985) / 1000) * 1000 }),
      ...(sale?.kind === 'deposit' && { down_price: Math.round(fullPrice / 1000) * 100 }), // 10 %, in whole yuan
      stock: stockOf(index),
      ...(sale && { quota: stockOf(index) + (seed.sales ?? 0) }),
      image,
    }
  })
  return [skus[defaultIndex]!, ...skus.filter((_, index) => index !== defaultIndex)]
}

function makeActivity(product_id: number, { kind, from, hours, people = 2 }: NonNullable<ProductSeed['sale']>, now: number): Activity {
  // `from` counts in hours from `now`, so a negative value means that the sale has already begun.
  const start_time = now + from * 3600
  const stop_time = start_time + hours * 3600
  // A flash sale gets only the id and the two times. For presales, the final payment opens when
  // the sale ends and stays open for three days.
  return {
    activity_id: 500 + product_id,
    start_time,
    stop_time,
    ...((kind === 'deposit' || kind === 'presale') && {
      presale: {
        presell_type: kind === 'deposit' ? 2 : 1,
        final_start_time: stop_time,
        final_end_time: stop_time + 3 * 86400,
        delivery_type: kind === 'deposit' ? 1 : 2, // 1: days from the payment, 2: from the end of the presale
        delivery_day: 15,
      },
    }),
    ...(kind === 'group' && {
      groupBuy: {
        people,
        hours: 24,
        // Both still need members.
        teams: [
          { team_id: product_id * 10 + 1, uids: people > 2 ? [10, 12] : [10], stop_time: now + 5 * 3600 + 1260 },
          { team_id: product_id * 10 + 2, uids: [17], stop_time: now + 19 * 3600 },
        ],
      },
    }),
  }
}

/**
 * Takes the first product whose name starts with the given text, and throws if there is none.
 * Without `hours`, `stop_time` is 0. A limit of 0 still counts as a limit, unlike a missing one.
 */
const makeBundles = (products: Product[], now: number) =>
  bundleSeeds.map(({ title, type, items, hours, limit }, index): Bundle => ({
    discount_id: index + 1,
    title,
    type,
    items: items.map(([name, price]) => ({
      product_id: products.find(({ store_name }) => store_name.startsWith(name))!.product_id,
      price: toCents(price),
    })),
    stop_time: hours ? now + hours * 3600 : 0,
    is_limit: limit === undefined ? 0 : 1,
    limit_num: limit ?? 0,
  }))
