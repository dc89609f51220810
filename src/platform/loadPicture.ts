/**
 * A picture to be drawn on a canvas; nothing when it is missing or its server doesn't allow it,
 * since a poster without one face is better than none.
 */
export async function loadPicture(address: string | undefined) {
  if (!address) return undefined
  let url = ''
  try {
    // What an <img> has put into the cache may lack the server's permission.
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
