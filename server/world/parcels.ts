import type { Parcel as ParcelRecord } from '@/api/orders'
import type { World } from '.'
import type { Parcel } from './orders'
import { formatTime } from './time'

/** Place of dispatch, by shop. */
const warehouses: Record<number, string> = {
  1: '杭州余杭',
  3: '上海嘉定',
  5: '深圳福田',
  6: '苏州昆山',
  7: '杭州滨江',
  8: '广州黄埔',
}

/** From payment until the shop ships the order. */
export const PACKING_SECONDS = 15
/** Between two events of a parcel that was sent to the user. */
export const PARCEL_STEP_SECONDS = 12
/** From shipping until the buyer confirms the receipt. The parcel arrives after 48 seconds. */
const CONFIRMATION_SECONDS = 240

const carriers = ['顺达速运', '迅捷快递', '国通物流']

/**
 * Creates a parcel with all future events. They appear when their time has come. `stepSeconds` is the time between two
 * events.
 */
export function sendParcel(
  { order_id, mer_id, address }: { order_id: number; mer_id: number; address: string },
  sentAt: number,
  stepSeconds: number,
): Parcel {
  const warehouse = warehouses[mer_id] ?? '杭州余杭'
  const [, province = address, city = province] = /^(.+?[省市区])(.+?[市区])?/.exec(address) ?? []
  const carrier = carriers[mer_id % carriers.length]!
  return {
    carrier,
    number: `SD${1_582_046_731_029 + order_id * 7919}`,
    events: [
      `${carrier}已收取快件`,
      `快件离开${warehouse}中转场`,
      `快件到达${city}中转场`,
      `快件到达${city}营业点，正在派送，派件员电话 177 0657 2204`,
      '快件已送达，请当面验货',
    ].map((text, step) => ({ text, at: sentAt + step * stepSeconds })),
  }
}

/** Past events, newest first. */
const eventsOf = (world: World, { events }: Parcel) =>
  events
    .filter(({ at }) => at <= world.now())
    .reverse()
    .map(({ text, at }) => ({ status: text, time: formatTime(at) }))

export const toParcelRecord = (world: World, parcel: Parcel): ParcelRecord => ({
  delivery_name: parcel.carrier,
  delivery_id: parcel.number,
  events: eventsOf(world, parcel),
})

export const hasArrived = (world: World, { events }: Parcel) => events.at(-1)!.at <= world.now()

/**
 * Simulated buyers confirm the receipt some time after the arrival. Parcels of the seed data, which are older, wait for
 * the user.
 */
export const isReceiptConfirmed = (world: World, parcel: Parcel, secondsSinceShipping: number) =>
  hasArrived(world, parcel) && secondsSinceShipping >= CONFIRMATION_SECONDS && secondsSinceShipping < 86400
