/** In bytes. A photo that weighs more at this size was stored without any loss, which nobody sees. */
const HEAVY = 5 * 1024 * 1024

/**
 * Answers the picture with its longer side within the limit; one that is small enough comes back as it is.
 * Fails when the browser can't draw it: then nobody else could see it either.
 */
export async function shrinkPicture(file: File, longestSide: number): Promise<File> {
  const picture = await createImageBitmap(file)
  const share = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  if (file.type === 'image/gif' || (share === 1 && file.size < HEAVY)) { // a moving picture would stand still
    picture.close()
    return file
  }
  const canvas = new OffscreenCanvas(Math.round(picture.width * share), Math.round(picture.height * share))
  const pen = canvas.getContext('2d')!
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const name = file.name.replace(/\.\w+$/, '')
  if (file.type === 'image/png') { // it may be transparent
    const smaller = await canvas.convertToBlob({ type: 'image/png' })
    if (smaller.size < HEAVY) return new File([smaller], `${name}.png`, { type: 'image/png' })
    pen.globalCompositeOperation = 'destination-over'
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
  }
  const smaller = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
  return new File([smaller], `${name}.jpg`, { type: 'image/jpeg' })
}
