/** The metadata of a video is much smaller than this. */
const MAX_METADATA_BYTES = 64 * 1024 * 1024

/** A location as phones write it: +31.2304+121.4737+010.000/ */
const LOCATION_TEXT = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-]\d+(?:\.\d+)?)?\//g
/** The name of the box that has the location as binary numbers. */
const LOCATION_BOX = 'loci'

/**
 * Removes the location from a video. MP4 and MOV files consist of boxes, each with its length and name in front. The
 * box `moov` has the metadata. The location is overwritten in place, because other boxes refer to positions in the
 * file.
 */
export async function stripVideoLocation(video: File): Promise<File> {
  for (let start = 0; start + 16 <= video.size;) {
    const header = new DataView(await video.slice(start, start + 16).arrayBuffer())
    const name = String.fromCharCode(...new Uint8Array(header.buffer, 4, 4))
    // 1: the length follows the name, with 64 bits. 0: the box takes the rest of the file.
    const length =
      header.getUint32(0) === 1 ? Number(header.getBigUint64(8)) : header.getUint32(0) || video.size - start
    if (length < 8 || !/^[\w ]{4}$/.test(name)) break // not an MP4 or MOV file
    if (name === 'moov' && length < MAX_METADATA_BYTES) {
      const metadata = new Uint8Array(await video.slice(start, start + length).arrayBuffer())
      if (!eraseLocations(metadata)) break
      return new File([video.slice(0, start), metadata, video.slice(start + length)], video.name, {
        type: video.type,
        lastModified: video.lastModified,
      })
    }
    start += length
  }
  return video
}

/** Overwrites all locations. Returns whether there were any. */
function eraseLocations(bytes: Uint8Array) {
  const text = new TextDecoder('latin1').decode(bytes)
  let hasLocation = false
  for (const { 0: location, index } of text.matchAll(LOCATION_TEXT)) {
    bytes.fill(0x20, index, index + location.length) // blanks
    hasLocation = true
  }
  for (let position = text.indexOf(LOCATION_BOX); position >= 4; position = text.indexOf(LOCATION_BOX, position + 4)) {
    const length = new DataView(bytes.buffer).getUint32(position - 4)
    if (length < 8 || length > 1024) continue // not a box: the letters are there by chance
    bytes.set(new TextEncoder().encode('free'), position) // the name of an unused box
    bytes.fill(0, position + 4, position - 4 + length)
    hasLocation = true
  }
  return hasLocation
}
