import { Seeded } from './seeded.ts'

/** A piece of music that can be repeated without a seam: what still sounds at its end goes on at its beginning. */
export interface Loop {
  sampleRate: number
  left: Int16Array
  right: Int16Array
}

/** A loop is as many of these long, so that a file can be put together from encoded pieces. */
export const blockSize = 4096

interface Instrument {
  /** How strong the overtones are, the fundamental first. */
  partials: number[]
  attack: number
  /** Seconds until a tone has faded to a third. */
  decay: number
}

const instruments: Record<string, Instrument> = {
  piano: { partials: [1, 0.45, 0.22, 0.12, 0.06], attack: 0.006, decay: 0.7 },
  bell: { partials: [1, 0, 0.35, 0, 0.18, 0, 0, 0.08], attack: 0.004, decay: 1.1 },
  strings: { partials: [1, 0.5, 0.33, 0.2, 0.12, 0.08], attack: 0.18, decay: 1.6 },
  pluck: { partials: [1, 0.6, 0.35, 0.25, 0.1, 0.05], attack: 0.003, decay: 0.28 },
  flute: { partials: [1, 0.12, 0.05], attack: 0.07, decay: 0.9 },
}

const instrumentOf: Record<string, keyof typeof instruments> = {
  Classical: 'strings',
  Jazz: 'piano',
  Electronic: 'bell',
  Folk: 'pluck',
  Latin: 'pluck',
  'R&B': 'piano',
  'Pop/Rock': 'flute',
  'Hip-Hop': 'bell',
}

// Each bar's chord as steps above the key note, and the tones that a melody may use over all of them.
const progressions = [
  [0, -3, 5, 7],
  [0, 5, -3, 7],
  [0, 7, -3, 5],
  [-3, 5, 0, 7],
]
const melodyTones = [0, 2, 4, 7, 9, 12, 14, 16]

const tableSize = 4096
const loudness = 3
const tables = new Map<Instrument, Float32Array>()

/** One period of an instrument's wave; a table look-up is much faster than a sine for every partial. */
function waveOf(instrument: Instrument): Float32Array {
  let table = tables.get(instrument)
  if (!table) {
    table = new Float32Array(tableSize + 1)
    const total = instrument.partials.reduce((sum, level) => sum + level, 0)
    for (let index = 0; index <= tableSize; index++) {
      let sum = 0
      instrument.partials.forEach((level, partial) => {
        sum += level * Math.sin((2 * Math.PI * (partial + 1) * index) / tableSize)
      })
      table[index] = sum / total
    }
    tables.set(instrument, table)
  }
  return table
}

export const frequencyOf = (pitch: number) => 440 * 2 ** ((pitch - 69) / 12)

/**
 * Composes and plays a few bars for a track: a soft chord a bar, a melody above it, and below both the track's own
 * tone, which never stops.
 */
export function playLoop(
  seed: string,
  pitch: number,
  genre: string,
  seconds: number,
  sampleRate = 44100,
): Loop {
  const chance = new Seeded(seed)
  const beat = 60 / chance.between(66, 104)
  const bars = Math.max(1, Math.min(8, Math.floor(seconds / (4 * beat))))
  const blocks = Math.max(1, Math.round((bars * 4 * beat * sampleRate) / blockSize))
  const length = blocks * blockSize
  const left = new Float32Array(length)
  const right = new Float32Array(length)

  const play = (
    instrument: Instrument,
    tone: number,
    start: number,
    duration: number,
    level: number,
    place: number,
  ) => {
    const wave = waveOf(instrument)
    const step = (frequencyOf(tone) * tableSize) / sampleRate
    const attack = instrument.attack * sampleRate
    const fade = Math.exp(-1 / (instrument.decay * sampleRate))
    const samples = Math.min(length, Math.floor(duration * sampleRate))
    const release = Math.min(samples, 0.08 * sampleRate)
    const leftLevel = level * Math.cos((place * Math.PI) / 2)
    const rightLevel = level * Math.sin((place * Math.PI) / 2)
    let phase = 0
    let strength = 1
    let at = Math.floor(start * length) % length
    for (let index = 0; index < samples; index++) {
      let value = wave[phase | 0] as number
      value *= index < attack ? index / attack : strength
      if (index >= attack) strength *= fade
      if (samples - index < release) value *= (samples - index) / release
      left[at] = (left[at] as number) + value * leftLevel
      right[at] = (right[at] as number) + value * rightLevel
      phase += step
      if (phase >= tableSize) phase -= tableSize
      if (++at === length) at = 0
    }
  }

  const lead = instruments[instrumentOf[genre] ?? 'piano'] as Instrument
  const pad = instruments.strings as Instrument
  const progression = chance.pick(progressions)
  const barLength = length / sampleRate / bars
  let tone = 3
  for (let bar = 0; bar < bars; bar++) {
    const root = pitch + (progression[bar % progression.length] as number)
    const third = root === pitch - 3 ? 3 : 4
    for (const [index, interval] of [12, 12 + third, 19].entries()) {
      play(pad, root + interval, bar / bars, barLength * 1.1, 0.055, 0.25 + index * 0.25)
    }
    for (let eighth = 0; eighth < 8; eighth++) {
      const isStrong = eighth % 4 === 0
      if (!isStrong && chance.next() < 0.45) continue
      tone = Math.max(0, Math.min(melodyTones.length - 1, tone + chance.below(5) - 2))
      const level = (isStrong ? 0.17 : 0.12) * chance.between(0.8, 1)
      const place = 0.5 + 0.3 * Math.sin(bar + eighth)
      const duration = Math.min(barLength, lead.decay * 3)
      play(
        lead,
        pitch + 12 + (melodyTones[tone] as number),
        (bar + eighth / 8) / bars,
        duration,
        level,
        place,
      )
    }
  }

  // A whole number of periods fits into the loop, so the lowest tone has no seam either.
  const periods = Math.round((frequencyOf(pitch) * length) / sampleRate)
  const swells = Math.max(1, bars >> 1)
  const result: Loop = { sampleRate, left: new Int16Array(length), right: new Int16Array(length) }
  const turn = (2 * Math.PI * periods) / length
  for (let index = 0; index < length; index++) {
    const swell = 0.06 + 0.015 * Math.cos((2 * Math.PI * swells * index) / length)
    const drone = swell * Math.sin(turn * index)
    result.left[index] = Math.tanh(((left[index] as number) + drone) * loudness) * 30000
    result.right[index] = Math.tanh(((right[index] as number) + drone) * loudness) * 30000
  }
  return result
}
