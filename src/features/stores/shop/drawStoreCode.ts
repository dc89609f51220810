import type { StoreDetail } from '@/api/stores'
import { buildLandingLink } from '@/domain/sharing/landingLink'
import { startDrawing } from '@/platform/canvas'

const SIZE = 720
const MARGIN = 48

/** Draws a QR code that opens the shop when it is scanned with a phone's camera. */
export async function drawStoreCode({ mer_id, mer_name }: StoreDetail) {
  const { box, drawQrCode, toFile } = await startDrawing(SIZE, SIZE)
  box({ x: 0, y: 0, width: SIZE, height: SIZE }, '#fff')
  // `sps` stands for any record that isn't a listing.
  drawQrCode(buildLandingLink({ type: 'sps', id: mer_id }, '/pages/store/home/index'), {
    x: MARGIN,
    y: MARGIN,
    size: SIZE - 2 * MARGIN,
  })
  return toFile({ name: `${mer_name}.png` })
}
