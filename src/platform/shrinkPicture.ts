/** In bytes. A photo that weighs more at this size was stored without any loss, which nobody sees. */
const HEAVY = 5 * 1024 * 1024

/** What every browser shows. A phone may also take photos that only itself can read. */
const COMMON = ['image/jpeg', 'image/png', 'image/webp', '']

/** Beside the picture itself a file can tell where and when it was taken, and with which phone. */
const TELLS_MORE = /Exif|EXIF|eXIf|XMP |ns\.adobe\.com|Photoshop 3|tEXt|[iz]TXt/
const MOVES = /^(?:.PNG.{0,4000}acTL|RIFF.{0,4000}ANIM)/s

/** Whether it can go out as it is. A moving picture would stand still otherwise. */
async function tellsNothing(file: File) {
  const bytes = new TextDecoder('latin1').decode(await file.arrayBuffer())
  return MOVES.test(bytes) || !TELLS_MORE.test(bytes)
}

/**
 * Answers the picture with its shorter side and the number of its pixels within the limits, and without the place
 * where it was taken; one that is small enough and tells nothing comes back as it is. The longer side may be as long as it
 * likes: a screenshot of a long list has to stay readable.
 * Fails when the browser can't draw it: then nobody else could see it either.
 */
export async function shrinkPicture(file: File, shorterSide = 1920, pixels = 16_000_000): Promise<File> {
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  const share = Math.min(1, shorterSide / Math.min(width, height), Math.sqrt(pixels / (width * height)))
  if (file.type === 'image/gif' || (share === 1 && file.size < HEAVY && COMMON.includes(file.type) && await tellsNothing(file))) {
    picture.close()
    return file
  }
  const canvas = new OffscreenCanvas(Math.round(width * share), Math.round(height * share))
  const pen = canvas.getContext('2d')!
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const name = file.name.replace(/\.\w+$/, '')
  if (file.type === 'image/png') { // it may be transparent
    const smaller = await canvas.convertToBlob({ type: 'image/png' })
    if (smaller.size < HEAVY) return new File([smaller], `${name}.png`, { type: 'image/png' })
  }
  pen.globalCompositeOperation = 'destination-over'
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  const smaller = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
  return new File([smaller], `${name}.jpg`, { type: 'image/jpeg' })
}
