import type { DecorationBlock, DecorationLayout } from '@/api/decoration'
import type { Id } from '@/api/parameters'
import { isRecord } from '@/domain/fields'
import { storage } from '@/platform/storage'

/** A block in its place. */
export type PlacedBlock = DecorationBlock & {
  /** The layout that it belongs to. */
  did: Id
}

/** A page as its operator wants it. */
export interface Layout {
  title: string
  /** For `style`: what lies behind the blocks. */
  ground: Record<string, string>
  blocks: readonly PlacedBlock[]
}

/** What a page has before its layout comes, or without any. */
export const plainLayout: Layout = { title: '', ground: {}, blocks: [] }

/** The footer says how the tab bar is set up; it is no block that anybody draws. */
const FOOTER = 'pageFoot'
const CART = '/pages/order_addcart/order_addcart'

/** The keys are texts: "10" stands before "2". */
const blocksOf = ({ id, value }: DecorationLayout): PlacedBlock[] => Object.keys(value ?? {}).sort()
  .flatMap((key) => {
    const block = value[key]
    return isRecord(block) ? { ...block, did: id } as PlacedBlock : []
  })

/** Blocks read their settings once: one with other settings is another block. */
export const keyOfBlock = (block: PlacedBlock, place: number) => `${place} ${JSON.stringify(block)}`

export function readLayout(layout: DecorationLayout, former: Layout = plainLayout): Layout {
  const { title, is_bg_color, color_picker, is_bg_pic, bg_pic, bg_tab_val } = layout
  return {
    title: title ?? '',
    ground: {
      backgroundColor: is_bg_color ? color_picker : former.ground.backgroundColor ?? '',
      ...is_bg_pic && bg_pic && {
        backgroundImage: `url(${JSON.stringify(bg_pic)})`,
        backgroundSize: bg_tab_val === 2 ? '100% 100%' : '100% auto',
        backgroundRepeat: bg_tab_val === 1 ? 'repeat' : 'no-repeat',
      },
    },
    blocks: blocksOf(layout).filter(({ name }) => name !== FOOTER),
  }
}

/** Other pages look up whether the tab bar has a footer of its own, and where the cart stands in it. */
export function keepFooter(layout: DecorationLayout) {
  const footer = blocksOf(layout).find(({ name }) => name === FOOTER) as { status?: { status?: unknown }, menuList?: unknown } | undefined
  if (!footer) return
  storage.set('FOOTER_BAR', Boolean(footer.status?.status))
  const cart = Array.isArray(footer.menuList) ? footer.menuList.findLastIndex(entry => isRecord(entry) && entry.link === CART) : -1
  if (cart >= 0) storage.set('FOOTER_ADDCART', cart)
}
