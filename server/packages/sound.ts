import type { Sound } from '../content/course'

const SAMPLES_PER_SECOND = 22_050
const HEADER = 44
const LOOP_SECONDS = 5

export const soundSize = ({ seconds }: Sound) => HEADER + 2 * seconds * SAMPLES_PER_SECOND

/** A machine's sound as a WAV file: a tone, or beeps, over the noise of air. */
export function soundFile(sound: Sound): Uint8Array {
  const file = Buffer.alloc(soundSize(sound))
  const fields: [at: number, bytes: number, value: number][] = [
    [4, 4, file.length - 8],
    [16, 4, 16], // length of the format's description
    [20, 2, 1], // plain samples
    [22, 2, 1], // one channel
    [24, 4, SAMPLES_PER_SECOND],
    [28, 4, 2 * SAMPLES_PER_SECOND],
    [32, 2, 2], // bytes for each sample
    [34, 2, 16], // bits for each sample
    [40, 4, file.length - HEADER],
  ]
  file.write('RIFF', 0)
  file.write('WAVEfmt ', 8)
  file.write('data', 36)
  for (const [at, bytes, value] of fields) file.writeUIntLE(value, at, bytes)
  file.subarray(HEADER).fill(loop(sound))
  return file
}

function loop({ hertz, beeps }: Sound): Uint8Array {
  const samples = Buffer.alloc(2 * LOOP_SECONDS * SAMPLES_PER_SECOND)
  for (let index = 0, noise = 1; index < samples.length / 2; index++) {
    const second = index / SAMPLES_PER_SECOND
    noise = (Math.imul(noise, 1_103_515_245) + 12_345) >>> 0
    const tone = beeps && second % 1 >= 0.5 ? 0 : Math.sin(2 * Math.PI * hertz * second)
    samples.writeInt16LE(Math.round(5000 * tone + 3000 * (noise / 2 ** 32 - 0.5)), 2 * index)
  }
  return samples
}
