import { everythingFrom, type SoundBytes } from '../sound_bytes.ts'
import { type FileReader, textAt } from './file_reader.ts'
import { WavBytes } from './wav.ts'

/** What an AIFF may be written in: numbers whose first byte is the largest, unless its kind says otherwise. */
const kinds: Readonly<Record<string, { isReversed?: boolean; isFloat?: boolean }>> = {
  NONE: {},
  twos: {},
  in24: {},
  in32: {},
  sowt: { isReversed: true },
  fl32: { isFloat: true },
  FL32: { isFloat: true },
}

/** An AIFF as a WAV; nothing for other files and those that are compressed. */
export async function aiffAsWav(bytes: SoundBytes, file: FileReader): Promise<SoundBytes | undefined> {
  const head = await file.read(0, 12)
  const type = textAt(head, 8)
  if (textAt(head, 0) !== 'FORM' || !type.startsWith('AIF')) return undefined
  let facts: DataView | undefined
  for (let at = 12; ; ) {
    const chunk = await file.read(at, 8 + 22)
    const size = chunk.getUint32(4)
    if (textAt(chunk, 0) === 'COMM') facts = new DataView(chunk.buffer, 8)
    if (textAt(chunk, 0) === 'SSND') {
      const kind = kinds[facts && type === 'AIFC' ? textAt(facts, 26) : 'NONE']
      if (!facts || !kind) return undefined
      return wavOf(bytes, facts, kind, { start: at + 16 + chunk.getUint32(8), end: file.size })
    }
    at += 8 + size + (size % 2)
  }
}

function wavOf(
  bytes: SoundBytes,
  facts: DataView,
  { isReversed = false, isFloat = false }: { isReversed?: boolean; isFloat?: boolean },
  { start, end = Number.POSITIVE_INFINITY }: { start: number; end: number | undefined },
): SoundBytes {
  const bytesPerSample = Math.ceil(facts.getUint16(6) / 8)
  const channels = facts.getUint16(0)
  // A floating-point number of 80 bits.
  const sampleRate = facts.getUint32(10) * 2 ** (facts.getUint16(8) - 16_383 - 31)
  // Some files were cut off.
  const length = Math.min(facts.getUint32(2), Math.floor((end - start) / channels / bytesPerSample))
  const format = { sampleRate, channels, bytesPerSample, isFloat, length }
  return new WavBytes(format, bytes, async function* (sample) {
    let rest = new Uint8Array()
    for await (const chunk of everythingFrom(bytes, start + sample * channels * bytesPerSample)) {
      const all = Buffer.concat([rest, chunk])
      const whole = all.subarray(0, all.length - (all.length % bytesPerSample))
      rest = new Uint8Array(all.subarray(whole.length))
      // Of a single byte, only the sign is written in another way.
      if (bytesPerSample === 1) for (const index of whole.keys()) whole[index]! ^= 0x80
      else if (!isReversed) reverse(whole, bytesPerSample)
      yield whole
    }
  })
}

function reverse(samples: Buffer, size: number): void {
  if (size === 2) samples.swap16()
  else if (size === 4) samples.swap32()
  else {
    for (let at = 0; at < samples.length; at += 3) {
      const first = samples[at]!
      samples[at] = samples[at + 2]!
      samples[at + 2] = first
    }
  }
}
