/** What a byte adds to the checksum, in four rows: for a byte that no, one, two or three others follow. */
const STEPS = new Int32Array(4 * 256)

for (let byte = 0; byte < 256; byte++) {
  let value = byte
  for (let row = 0; row < 4; row++) {
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
    STEPS[row * 256 + byte] = value
  }
}

const step = (row: number, value: number) => STEPS[row * 256 + (value & 255)] as number

/** Goes on with the CRC-32 of what came before, 0 at first. Four bytes at a time take less than half as long. */
export function addToChecksum(checksum: number, content: Uint8Array): number {
  const bytes = new DataView(content.buffer, content.byteOffset, content.byteLength)
  let value = ~checksum
  let at = 0
  for (; at + 4 <= content.length; at += 4) {
    value ^= bytes.getInt32(at, true)
    value = step(3, value) ^ step(2, value >>> 8) ^ step(1, value >>> 16) ^ step(0, value >>> 24)
  }
  for (; at < content.length; at++) value = step(0, value ^ bytes.getUint8(at)) ^ (value >>> 8)
  return ~value >>> 0
}
