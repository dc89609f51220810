/** Bytes. A larger picture is compressed again, even if its dimensions are small enough. Nobody sees a difference. */
const MAX_BYTES = 5 * 1024 * 1024

/** Formats that every browser shows, and '' for an unknown one. Some phones take photos in other formats. */
const COMMON_TYPES = ['image/jpeg', 'image/png', 'image/webp', '']

/** Markers of metadata, which can have the place, time and phone of a photo. */
const METADATA = /Exif|EXIF|eXIf|XMP |ns\.adobe\.com|Photoshop 3|tEXt|[iz]TXt/
/** The beginning of an animated PNG or WebP file. */
const ANIMATION = /^(?:.PNG.{0,4000}acTL|RIFF.{0,4000}ANIM)/s

/** Whether a small file can be sent unchanged: it has no metadata, or it is animated, which redrawing would stop. */
async function canStayUnchanged(file: File) {
  const bytes = new TextDecoder('latin1').decode(await file.arrayBuffer())
  return ANIMATION.test(bytes) || !METADATA.test(bytes)
}

/**
 * Shrinks a picture until its shorter side has at most `shorterSide` pixels and the whole at most `maxPixels`. Removes
 * its metadata, such as the location. A small picture without metadata is returned unchanged, and so is any GIF. The
 * longer side is limited only by `maxPixels`, so that screenshots of long lists stay readable.
 * Fails if the browser can't decode the picture, because nobody else could see it either.
 */
export async function shrinkPicture(file: File, shorterSide = 1920, maxPixels = 16_000_000): Promise<File> {
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  const scale = Math.min(1, shorterSide / Math.min(width, height), Math.sqrt(maxPixels / (width * height)))
  const isSmall = scale === 1 && file.size < MAX_BYTES && COMMON_TYPES.includes(file.type)
  if (file.type === 'image/gif' || (isSmall && (await canStayUnchanged(file)))) {
    picture.close()
    return file
  }
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const name = file.name.replace(/\.\w+$/, '')
  const mayBeTransparent = file.type === 'image/png'
  if (mayBeTransparent) {
    const smaller = await canvas.convertToBlob({ type: 'image/png' })
    if (smaller.size < MAX_BYTES) return new File([smaller], `${name}.png`, { type: 'image/png' })
  }
  // A JPEG can't be transparent, so the picture gets a white background.
  context.globalCompositeOperation = 'destination-over'
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  const smaller = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
  return new File([smaller], `${name}.jpg`, { type: 'image/jpeg' })
}
