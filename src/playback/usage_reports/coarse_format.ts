import type { SignalPath } from '#src/transport/playback_services.ts'

/** As coarse as the play history knows a track's format. */
type CoarseFormat = 'lossless' | 'lossy' | 'mqa'

const formats: readonly (readonly [CoarseFormat, RegExp])[] = [
  ['lossless', /flac|alac|wav|aiff/],
  ['lossy', /mp3|aac|ogg/],
]

const textOf = (value: unknown) => String(value ?? '').toLowerCase()

/** By the first step of the way to the output that tells; none when no step does. */
export function coarseFormatOf(signalPath: SignalPath | undefined): CoarseFormat | undefined {
  for (const step of signalPath ?? []) {
    if (step['type'] !== 'source' && step['type'] !== 'lumo') continue
    if (textOf(step['sample_subtype']) === 'mqa') return 'mqa'
    const quality = textOf(step['quality'])
    if (quality === 'lossless' || quality === 'lossy') return quality
    const format = textOf(step['format'])
    const found = formats.find(([, names]) => names.test(format))
    if (found) return found[0]
  }
  return undefined
}
