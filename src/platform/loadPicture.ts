/**
 * Loads a picture for a canvas. Returns nothing if the picture is missing or its server doesn't allow other websites to
 * read it, because a poster without one avatar is better than no poster.
 */
export async function loadPicture(url: string | undefined) {
  if (!url) return undefined
  let objectUrl = ''
  try {
    // A reply that an <img> has cached may lack the CORS header.
    const reply = await fetch(url).catch(() => fetch(url, { cache: 'reload' }))
    if (!reply.ok) throw new Error(`status ${reply.status}`)
    objectUrl = URL.createObjectURL(await reply.blob())
    const picture = new Image()
    picture.src = objectUrl
    await picture.decode()
    return picture
  } catch (error) {
    console.info(`[canvas] ${url.slice(0, 200)} is left out`, error)
    return undefined
  } finally {
    URL.revokeObjectURL(objectUrl)
  }
}
