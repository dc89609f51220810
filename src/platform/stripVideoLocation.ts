/** Bytes. The metadata of a video is much smaller than that. */
const MAX_METADATA_BYTES = 64 * 1024 * 1024

/** A location as phones write it: +31.2304+121.4737+010.000/ */
const LOCATION_TEXT = /[+-]\d{2,6}(?:\.\d+)?[+-]\d{3,7}(?:\.\d+)?(?:[+-]\d+(?:\.\d+)?)?\//g
/** The name of the box that has the location as binary numbers. */
const LOCATION_BOX = 'loci'

/**
 * Removes the location from a video. MP4 and MOV files consist of boxes, each with its length and name in front. The box `moov` has
 * the metadata. The location is overwritten in place, because other boxes refer to positions in the file.
 */
export async function stripVideoLocation(film: File): Promise<File> {
  for (let start = 0; start + 16 <= film.size;) {
    const head = new DataView(await film.slice(start, start + 16).arrayBuffer())
    const name = String.fromCharCode(...new Uint8Array(head.buffer, 4, 4))
    const length = head.getUint32(0) === 1 ? Number(head.getBigUint64(8)) : head.getUint32(0) || film.size - start
    if (length < 8 || !/^[\w ]{4}$/.test(name)) break // not an MP4 or MOV file
    if (name === 'moov' && length < MAX_METADATA_BYTES) {
      const metadata = new Uint8Array(await film.slice(start, start + length).arrayBuffer())
      if (eraseLocations(metadata)) return new File([film.slice(0, start), metadata, film.slice(start + length)], film.name, { type: film.type, lastModified: film.lastModified })
      break
    }
    start += length
  }
  return film
}

/** Overwrites all locations. Returns whether there were any. */
function eraseLocations(bytes: Uint8Array) {
  const text = new TextDecoder('latin1').decode(bytes)
  let hasLocation = false
  for (const { index, 0: { length } } of text.matchAll(LOCATION_TEXT)) {
    bytes.fill(0x20, index, index + length)
    hasLocation = true
  }
  for (let position = text.indexOf(LOCATION_BOX); position >= 4; position = text.indexOf(LOCATION_BOX, position + 4)) {
    const length = new DataView(bytes.buffer).getUint32(position - 4)
    if (length < 8 || length > 1024) continue
    bytes.set(new TextEncoder().encode('free'), position)
    bytes.fill(0, position + 4, position - 4 + length)
    hasLocation = true
  }
  return hasLocation
}
