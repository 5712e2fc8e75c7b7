import { isAbsolute } from 'node:path'
import type { PlayRecord } from './engine_library.ts'
import { type EngineSettings, type Stage, stagesOf } from './engine_settings.ts'
import { ObfuscationHelper } from './obfuscation_helper.ts'
import type { SoundFacts } from './sound_facts.ts'
import type { SoundSource } from './sound_source.ts'

interface Sound {
  readonly record: PlayRecord
  readonly source: SoundSource | undefined
  readonly facts: SoundFacts | undefined
  readonly gainDb: number
}

interface Output {
  readonly settings: EngineSettings | undefined
  readonly volume: number
  /** Of the loudspeaker, as far as there is one. */
  readonly rate: number | undefined
  /** What the output says of itself. */
  readonly stages: unknown
}

/** What happens to a sound on its way to the output, stage by stage, for whoever wants to see it. */
export function signalPathOf({ record, source, facts, gainDb }: Sound, output: Output): Stage[] {
  const origin = {
    content_source: source?.facts.contentSource || 'local',
    is_downloaded: isDownloaded(record),
  }
  const [first = facts && sourceStage(facts, record.bitrateKbps), ...further] = listOfStages(
    source?.facts.signalPath,
  )
  const last = listOfStages(output.stages)
  return [
    ...(first ? [{ ...first, ...origin }] : []),
    ...further,
    { type: 'lumo', quality: 'lossless', ...origin },
    ...stagesOf(output.settings, { channels: facts?.channels, levelingGainDb: gainDb }),
    ...(output.volume < 1 ? [{ type: 'digital_volume', quality: 'enhanced' }] : []),
    ...rateConversion(facts?.sampleRate, output.rate),
    ...(last.length > 0 ? last : [{ type: 'output', quality: 'lossless' }]),
  ]
}

/** Its file is on the phone. */
export const isDownloaded = ({ mediaUrl }: PlayRecord) => isAbsolute(mediaUrl)

/** From JSON or what was read from it; anything but a list is an empty one. */
function listOfStages(value: unknown): Stage[] {
  try {
    const list: unknown = typeof value === 'string' ? JSON.parse(ObfuscationHelper.deobfuscate(value)) : value
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

const lossless = /^(aiff|alac|flac|pcm)/

const sourceStage = (
  { codec, sampleRate, bitsPerSample, channels }: SoundFacts,
  bitrateKbps: number,
): Stage => ({
  type: 'source',
  format: codec.replace(/^pcm.*/, 'wav').replace('vorbis', 'ogg'),
  quality: lossless.test(codec) ? 'lossless' : 'low',
  sample_rate: sampleRate,
  bits_per_sample: bitsPerSample,
  bitrate: bitrateKbps > 0 ? bitrateKbps : undefined,
  channels,
})

/** By the browser, for its loudspeaker. */
function rateConversion(from: number | undefined, to: number | undefined): Stage[] {
  if (from === undefined || to === undefined || from === to) return []
  // The first of these is explained by the user's settings when the rate rises, which have nothing to do with it.
  const type = to < from ? 'pcm_sample_rate_conversion' : 'dsd_sample_rate_conversion'
  return [{ type, from_sample_rate: from, to_sample_rate: to, quality: 'high' }]
}
