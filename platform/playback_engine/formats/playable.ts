import { gathered } from '../chunks.ts'
import type { Draft } from '../draft.ts'
import { IncomingBytes } from '../incoming_bytes.ts'
import { everythingFrom, type SoundBytes } from '../sound_bytes.ts'
import { aiffAsWav } from './aiff.ts'
import { alacAsWav } from './alac_file.ts'
import { FileReader } from './file_reader.ts'
import { flacInOgg, isFlacInOgg } from './flac.ts'
import { samplesInOgg } from './ogg.ts'

/** A sound as the page can read it. */
export interface ReadableSound {
  readonly bytes: SoundBytes
  /** What the sound is in truth, if it was translated. */
  readonly codec?: string
}

/** Libraries hold what browsers can't read: it is translated while it is heard. `newDraft` gives room for that. */
export async function playable(bytes: SoundBytes, newDraft: () => Draft): Promise<ReadableSound> {
  let flac: AsyncIterable<Uint8Array>
  try {
    const file = new FileReader(bytes)
    const aiff = await aiffAsWav(bytes, file)
    if (aiff) return { bytes: aiff, codec: 'aiff' }
    const alac = await alacAsWav(bytes, file)
    if (alac) return { bytes: alac, codec: 'alac' }
    const start = await file.read(0, 64)
    if (!isFlacInOgg(new Uint8Array(start.buffer))) return { bytes }
    flac = flacInOgg(everythingFrom(bytes, 0), await samplesInOgg(file, start))
  } catch {
    // Whoever reads it next will say what is wrong.
    return { bytes }
  }
  const whole = new IncomingBytes(newDraft(), {
    chunks: gathered(flac),
    size: undefined,
    ogg: bytes,
    keep: async () => false,
    abort: () => bytes.release(),
  })
  return { bytes: whole, codec: 'flac' }
}
