import type { DecorationBlock, DecorationLayout } from '@/api/decoration'
import type { Id } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import { storage } from '@/platform/storage'

export type PlacedBlock = DecorationBlock & {
  /** Id of the layout that contains the block. */
  did: Id
}

/** A page's content as an operator has arranged it. */
export interface Layout {
  title: string
  /** Background of the page, for `style`. */
  backgroundStyle: Record<string, string>
  blocks: readonly PlacedBlock[]
}

/** Used until the layout has loaded, or when there is none. */
export const plainLayout: Layout = { title: '', backgroundStyle: {}, blocks: [] }

/** The footer configures the tab bar. It isn't drawn as a block. */
const FOOTER = 'pageFoot'
const CART = '/pages/order_addcart/order_addcart'

/** Sorted by key, which is the `timestamp` of the block. Keys are compared as texts. */
const getSortedBlocks = ({ id, value }: DecorationLayout): PlacedBlock[] =>
  Object.keys(value ?? {})
    .sort()
    .flatMap(key => {
      const block = value[key]
      return isRecord(block) ? ({ ...block, did: id } as PlacedBlock) : []
    })

/** Key for `v-for`. Blocks read their settings only once, so a block with changed settings must be created again. */
export const getBlockKey = (block: PlacedBlock, index: number) => `${index} ${JSON.stringify(block)}`

/** The background picture, for `style`. */
function getPictureStyle({ is_bg_pic, bg_pic, bg_tab_val }: DecorationLayout): Layout['backgroundStyle'] {
  if (!is_bg_pic || !bg_pic) return {}
  return {
    backgroundImage: `url(${JSON.stringify(bg_pic)})`,
    backgroundSize: bg_tab_val === 2 ? '100% 100%' : '100% auto',
    backgroundRepeat: bg_tab_val === 1 ? 'repeat' : 'no-repeat',
  }
}

/**
 * `mainLayout` is for a page that is shown below the header of another designed page: without a background colour of
 * its own, it keeps that page's.
 */
export function readLayout(layout: DecorationLayout, mainLayout: Layout = plainLayout): Layout {
  const backgroundColor = layout.is_bg_color ? layout.color_picker : (mainLayout.backgroundStyle.backgroundColor ?? '')
  return {
    title: layout.title ?? '',
    backgroundStyle: { backgroundColor, ...getPictureStyle(layout) },
    blocks: getSortedBlocks(layout).filter(({ name }) => name !== FOOTER),
  }
}

/** Stores whether an operator has designed the tab bar, and the cart's position in it. */
export function storeFooter(layout: DecorationLayout) {
  const footer = getSortedBlocks(layout).find(({ name }) => name === FOOTER) as
    { status?: { status?: unknown }; menuList?: unknown } | undefined
  if (!footer) return
  storage.set('FOOTER_BAR', Boolean(footer.status?.status))
  const entries: unknown[] = Array.isArray(footer.menuList) ? footer.menuList : []
  const cartIndex = entries.findLastIndex(entry => isRecord(entry) && entry.link === CART)
  if (cartIndex >= 0) storage.set('FOOTER_ADDCART', cartIndex)
}
