/**
 * Answers the picture with its longer side within the limit; one that is small enough comes back as it is.
 * Fails when the browser can't draw it: then nobody else could see it either.
 */
export async function shrinkPicture(file: File, longestSide: number): Promise<File> {
  const picture = await createImageBitmap(file)
  const share = longestSide / Math.max(picture.width, picture.height)
  if (share >= 1 || file.type === 'image/gif') { // a moving picture would stand still
    picture.close()
    return file
  }
  const canvas = new OffscreenCanvas(Math.round(picture.width * share), Math.round(picture.height * share))
  const pen = canvas.getContext('2d')!
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const type = file.type === 'image/png' ? 'image/png' : 'image/jpeg' // a PNG may be transparent
  const smaller = await canvas.convertToBlob({ type, quality: 0.85 })
  return new File([smaller], file.name.replace(/\.\w+$/, type === 'image/png' ? '.png' : '.jpg'), { type })
}
