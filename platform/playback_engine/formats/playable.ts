import { everythingFrom, IncomingBytes, type SoundBytes } from '../sound_bytes.ts'
import { aiffAsWav } from './aiff.ts'
import { alacAsWav } from './alac_file.ts'
import { FileReader } from './file_reader.ts'
import { flacInOgg, isFlacInOgg } from './flac.ts'

export interface Playable {
  readonly bytes: SoundBytes
  /** What the sound is in truth, if it was translated. */
  readonly codec?: string
}

/** Libraries hold what browsers can't read: it is translated while it is heard. `newDraft` names a file for that. */
export async function playable(bytes: SoundBytes, newDraft: () => string): Promise<Playable> {
  try {
    const aiff = await aiffAsWav(bytes)
    if (aiff) return { bytes: aiff, codec: 'aiff' }
    const alac = await alacAsWav(bytes)
    if (alac) return { bytes: alac, codec: 'alac' }
    const start = await new FileReader(bytes).read(0, 64)
    if (!isFlacInOgg(new Uint8Array(start.buffer))) return { bytes }
  } catch {
    // Whoever reads it next will say what is wrong.
    return { bytes }
  }
  const flac = new IncomingBytes(newDraft(), {
    chunks: flacInOgg(everythingFrom(bytes, 0)),
    size: undefined,
    keep: async () => false,
    abort: () => bytes.release(),
  })
  return { bytes: flac, codec: 'flac' }
}
