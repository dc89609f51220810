/*
 * Opens the detail page that belongs to a listing's kind, or the page of a trader, passing the
 * record's id on as a page parameter.
 */
import type { TradeListing } from '@/api/trade'
import { openPage } from '@/platform/pages'
import { tradeKinds } from './tradeKinds'
import type { TradeKind } from './tradeKinds'

export const openListing = (kind: TradeKind, { id, is_owner }: Pick<TradeListing, 'id' | 'is_owner'>) =>
  openPage(tradeKinds[kind].detailPage, { id, type: is_owner }) // `type` 1 opens the page as the listing's owner

export const openTraderProfile = ({ uid }: { uid: number }) => openPage('/pages/trade/userCenter/index', { uid })
