import type { InputAudioTrack } from 'mediabunny'
import type { SoundBytes } from '../sound_bytes.ts'
import { type AlacConfig, decodeAlac, readAlacConfig } from './alac.ts'
import { type FileReader, textAt } from './file_reader.ts'
import { boxesOf, findBox } from './mp4.ts'
import { openSound } from './open_sound.ts'
import { WavBytes } from './wav.ts'

/** Where a WAV has each channel, if elsewhere. */
const channelPlaces: Readonly<Record<number, readonly number[]>> = { 3: [2, 0, 1], 6: [2, 0, 1, 4, 5, 3] }

/** In samples: encoders write much shorter ones, and a damaged file may claim anything. */
const longestFrame = 65_536

/** An M4A with lossless sound, for which browsers have no decoder, as a WAV; nothing for other files. */
export async function alacAsWav(bytes: SoundBytes, file: FileReader): Promise<SoundBytes | undefined> {
  const config = await findConfig(file)
  if (!config || config.frameLength > longestFrame) return undefined
  const { channels, sampleRate } = config
  const input = await openSound(bytes)
  const track = await input.getPrimaryAudioTrack()
  const seconds = await track?.getDurationFromMetadata()
  if (!track || !seconds) return undefined
  const format = {
    channels,
    sampleRate,
    bytesPerSample: sizeOf(config),
    length: Math.round(seconds * sampleRate),
  }
  const release = () => {
    input.dispose()
    bytes.release()
  }
  return new WavBytes(format, bytes, sample => samplesFrom(track, config, sample), release)
}

async function findConfig(file: FileReader): Promise<AlacConfig | undefined> {
  if (textAt(await file.read(0, 8), 4) !== 'ftyp') return undefined
  const movie = await findBox(file, { start: 0, end: file.size ?? 0 }, 'moov')
  if (!movie) return undefined
  for await (const track of boxesOf(file, movie)) {
    if (track.type !== 'trak') continue
    let box = await findBox(file, track, 'mdia')
    for (const type of ['minf', 'stbl', 'stsd']) box = await findBox(file, box, type)
    if (!box) continue
    // The first description of the sound: what all have, and a box with what a decoder must know.
    const description = await file.read(box.start + 8, 36 + 12 + 24)
    if (textAt(description, 4) === 'alac') return readAlacConfig(new DataView(description.buffer, 48))
  }
  return undefined
}

async function* samplesFrom(
  track: InputAudioTrack,
  config: AlacConfig,
  sample: number,
): AsyncGenerator<Uint8Array> {
  const { EncodedPacketSink } = await import('mediabunny')
  const sink = new EncodedPacketSink(track)
  const first = await sink.getPacket(sample / config.sampleRate)
  if (!first) return
  let skipped = sample - Math.round(first.timestamp * config.sampleRate)
  for await (const { data } of sink.packets(first)) {
    yield samplesOf(data, config).subarray(skipped * sizeOf(config) * config.channels)
    skipped = 0
  }
}

/** As a WAV has them. A damaged frame is silent. */
function samplesOf(frame: Uint8Array, config: AlacConfig): Buffer {
  try {
    return interleaved(decodeAlac(frame, config), config)
  } catch {
    return Buffer.alloc(config.frameLength * config.channels * sizeOf(config))
  }
}

/** In bytes, of one sample. */
const sizeOf = ({ bitsPerSample }: AlacConfig) => Math.ceil(bitsPerSample / 8)

function interleaved(channels: readonly Int32Array[], config: AlacConfig): Buffer {
  if (channels.length !== config.channels) throw new RangeError('The frame lacks a channel')
  const size = sizeOf(config)
  const unused = size * 8 - config.bitsPerSample
  const places = channelPlaces[channels.length]
  const samples = Buffer.alloc(channels[0]!.length * channels.length * size)
  for (const [index, channel] of channels.entries()) {
    let at = (places?.[index] ?? index) * size
    for (const sample of channel) {
      samples.writeIntLE(sample << unused, at, size)
      at += channels.length * size
    }
  }
  return samples
}
