/**
 * Loads a picture for a canvas. Returns nothing if it is missing or its server doesn't allow that, because a poster without one
 * avatar is better than none.
 */
export async function loadPicture(address: string | undefined) {
  if (!address) return undefined
  let url = ''
  try {
    // A reply that an <img> has cached may lack the CORS header.
    const reply = await fetch(address).catch(() => fetch(address, { cache: 'reload' }))
    if (!reply.ok) throw new Error(`status ${reply.status}`)
    url = URL.createObjectURL(await reply.blob())
    const picture = new Image()
    picture.src = url
    await picture.decode()
    return picture
  } catch (error) {
    console.info(`[canvas] ${address.slice(0, 200)} is left out`, error)
    return undefined
  } finally {
    URL.revokeObjectURL(url)
  }
}
