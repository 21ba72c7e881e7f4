/** Newer browsers decode by themselves, in a fraction of the time. */
const decoder = Uint8Array as typeof Uint8Array & { fromBase64?: (text: string) => Uint8Array }

export function fromBase64(text: string): Uint8Array {
  if (decoder.fromBase64) return decoder.fromBase64(text)
  const binary = atob(text)
  const value = new Uint8Array(binary.length)
  for (let at = 0; at < binary.length; at++) value[at] = binary.charCodeAt(at)
  return value
}

/** Three bytes give four letters, so parts of whole threes can be joined. */
const PART = 0x1ffe

export function toBase64(value: Uint8Array): string {
  let text = ''
  for (let at = 0; at < value.length; at += PART) {
    // Ten times as fast as spreading the bytes.
    text += btoa(String.fromCharCode.apply(null, value.subarray(at, at + PART) as unknown as number[]))
  }
  return text
}
