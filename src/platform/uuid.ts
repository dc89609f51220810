/** A random UUID. `crypto.randomUUID` is missing where the app is opened over plain HTTP, as on a local network. */
export function createUuid(randomBytes = () => crypto.getRandomValues(new Uint8Array(16))) {
  const bytes = [...randomBytes()]
  if (bytes.length !== 16) throw new Error('UUID generation requires 16 random bytes')
  bytes[6] = (bytes[6]! & 0x0f) | 0x40 // version 4
  bytes[8] = (bytes[8]! & 0x3f) | 0x80 // variant 1
  const digits = bytes.map(byte => byte.toString(16).padStart(2, '0')).join('')
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
