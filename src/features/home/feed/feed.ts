import type { MixedFeedItem } from '@/api/feed'
import { formatListingPrice } from '@/domain/trade/listing'
import { openPage } from '@/platform/pages'

/** The server sends all pictures as one text. The card shows the first one. */
export const getFirstPicture = ({ image }: MixedFeedItem) => image?.split(',')[0]!.trim() ?? ''

/** `is_tax_included` 0: unknown, 1: included, others: not included. */
export function getTaxText({ is_tax_included }: MixedFeedItem) {
  if (is_tax_included === 0) return ''
  return is_tax_included === 1 ? '(含税)' : '(不含税)'
}

/** The price that the author of a wish offers. Without one, people agree on it in a chat. */
export const formatBudget = ({ price }: MixedFeedItem) =>
  Number(price || 0) === 0 ? '沟通待定' : formatListingPrice('wish', price)

/**
 * Each type has its own page. Posts aren't opened here, but by `PostCard`. `is_owner` is 1 for the user's own listings,
 * which open with the owner's actions.
 */
export function openItem({ type, id, is_owner }: MixedFeedItem) {
  if (!id) return
  if (type === 'wantto_buy') return void openPage('/pages/trade/buydetail/index', { id, type: is_owner })
  if (type === 'second_hand') return void openPage('/pages/trade/goodsdetail/index', { id, type: is_owner })
  void openPage('/pages/goods_details/index', { id })
}

/** Opens the seller's homepage at their listings. */
export const openSeller = ({ uid }: MixedFeedItem) => openPage('/pages/trade/userCenter/index', { uid, tab: 'goods' })
