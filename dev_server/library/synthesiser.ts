/*
 * Turns a list of notes into two channels of samples. Each note is added to a shared pair of
 * buffers, either as a ready-made drum stroke or as a wave read from a table at the speed of its
 * pitch, and the echo is laid over the finished mix in place, so it has to come last. Wave tables
 * and drum strokes are computed on first use and kept in module-wide maps. The noise in drums is
 * seeded by the drum's name, so the same notes give the same samples.
 */
import { Seeded } from './seeded.ts'

/** Sounds of an instrument are one wave with two colours: the bright one goes sooner, as with anything that is struck. */
interface Instrument {
  /** How strong the overtones are, the fundamental first. */
  soft: number[]
  bright: number[]
  attack: number
  /** Seconds until a tone has faded to a third, and its brightness. */
  decay: number
  /**
   * Works on top of decay, since brightness is multiplied by the strength of the whole tone. For
   * the guitar, 0.12 and 0.62 together let the bright part fall to a third in about 0.1 seconds.
   */
  brightDecay: number
}

const instruments = {
  guitar: {
    soft: [1, 0.42, 0.16, 0.08],
    bright: [0.2, 0.35, 0.3, 0.2, 0.12, 0.06],
    attack: 0.003,
    decay: 0.62,
    brightDecay: 0.12,
  },
  mandolin: {
    soft: [1, 0.4, 0.16, 0.05],
    bright: [0.1, 0.25, 0.28, 0.16, 0.08, 0.04],
    attack: 0.002,
    decay: 0.3,
    brightDecay: 0.08,
  },
  harpsichord: {
    soft: [0.8, 0.5, 0.3, 0.16, 0.08],
    bright: [0.1, 0.2, 0.22, 0.18, 0.1, 0.05],
    attack: 0.002,
    decay: 0.5,
    brightDecay: 0.15,
  },
  piano: {
    soft: [1, 0.34, 0.12, 0.06],
    bright: [0.2, 0.4, 0.3, 0.2, 0.12, 0.07],
    attack: 0.004,
    decay: 0.95,
    brightDecay: 0.16,
  },
  electricPiano: {
    soft: [1, 0.12, 0.03],
    bright: [0, 0.3, 0, 0.25, 0, 0.06],
    attack: 0.005,
    decay: 0.9,
    brightDecay: 0.1,
  },
  bell: {
    soft: [1, 0, 0.16, 0, 0.05],
    bright: [0, 0.1, 0.3, 0, 0.22, 0, 0.1],
    attack: 0.003,
    decay: 1.1,
    brightDecay: 0.2,
  },
  vibraphone: { soft: [1, 0, 0, 0.14], bright: [0, 0, 0, 0.4], attack: 0.003, decay: 1.2, brightDecay: 0.09 },
  flute: { soft: [1, 0.16, 0.06], bright: [0.1, 0.12, 0.08], attack: 0.06, decay: 1.6, brightDecay: 0.2 },
  clarinet: {
    soft: [1, 0.05, 0.36, 0.03, 0.14],
    bright: [0, 0.05, 0.12, 0.05, 0.08],
    attack: 0.045,
    decay: 1.8,
    brightDecay: 0.3,
  },
  horn: {
    soft: [1, 0.55, 0.28, 0.12, 0.05],
    bright: [0, 0.15, 0.2, 0.14, 0.08],
    attack: 0.05,
    decay: 1.5,
    brightDecay: 0.25,
  },
  violin: {
    soft: [1, 0.5, 0.34, 0.2, 0.1, 0.05],
    bright: [0, 0.1, 0.1, 0.08],
    attack: 0.09,
    decay: 2.2,
    brightDecay: 0.4,
  },
  strings: { soft: [1, 0.42, 0.2, 0.1, 0.05], bright: [0, 0.1], attack: 0.35, decay: 4, brightDecay: 0.6 },
  air: { soft: [1, 0.18, 0.04], bright: [0, 0.06], attack: 0.6, decay: 5, brightDecay: 1 },
  bass: { soft: [1, 0.35, 0.1], bright: [0.1, 0.25, 0.12], attack: 0.008, decay: 0.8, brightDecay: 0.1 },
} satisfies Record<string, Instrument>
export type InstrumentName = keyof typeof instruments

/** What has no tone: noise through a filter, or a drum whose skin slackens. */
const drums = {
  kick: { seconds: 0.28, decay: 0.08, from: 92, to: 46, noise: 0, smooth: 0 },
  snare: { seconds: 0.2, decay: 0.05, from: 190, to: 165, noise: 0.5, smooth: 0.45 },
  brush: { seconds: 0.22, decay: 0.07, from: 0, to: 0, noise: 0.5, smooth: 0.6 },
  hat: { seconds: 0.07, decay: 0.016, from: 0, to: 0, noise: 0.5, smooth: 0.2 },
  stick: { seconds: 0.06, decay: 0.012, from: 1250, to: 1150, noise: 0, smooth: 0 },
}
export type DrumName = keyof typeof drums

export interface Note {
  instrument: InstrumentName | DrumName
  /** As MIDI counts them: 69 is 440 Hz. */
  tone: number
  /** In seconds. */
  start: number
  /**
   * The most a tone may take, its fading out included; drums ignore it and sound for their whole
   * stroke.
   */
  length: number
  level: number
  /** From 0, the left, to 1. */
  place: number
}

export interface Stereo {
  left: Float32Array
  right: Float32Array
}

/**
 * Twelve tones double the frequency: 81 gives 880 Hz and 57 gives 220 Hz.
 */
export const frequencyOf = (tone: number) => 440 * 2 ** ((tone - 69) / 12)

const tableSize = 4096
/**
 * Keyed by the array itself, not by its contents. The loudness is not part of the key, so two
 * instruments that shared one array would both get the table scaled for whichever played first.
 */
const tables = new Map<number[], Float32Array>()

/** One period of a wave; looking it up is much faster than a sine for every partial. */
function waveOf(partials: number[], loudness: number): Float32Array {
  let table = tables.get(partials)
  if (!table) {
    table = new Float32Array(tableSize)
    for (let index = 0; index < tableSize; index++) {
      let sum = 0
      partials.forEach((level, partial) => {
        sum += level * Math.sin((2 * Math.PI * (partial + 1) * index) / tableSize)
      })
      table[index] = sum / loudness
    }
    tables.set(partials, table)
  }
  return table
}

const strokes = new Map<string, Float32Array>()

function strokeOf(name: DrumName, sampleRate: number): Float32Array {
  const key = `${name}/${sampleRate}`
  let stroke = strokes.get(key)
  if (!stroke) {
    const { seconds, decay, from, to, noise, smooth } = drums[name]
    const chance = new Seeded(name)
    stroke = new Float32Array(Math.round(seconds * sampleRate))
    let [phase, hiss] = [0, 0]
    for (let index = 0; index < stroke.length; index++) {
      const time = index / sampleRate
      // Adding up small steps keeps the wave unbroken while its pitch slides. The kick starts at
      // 92 Hz and is near 63 Hz after 0.03 seconds, on its way to 46.
      phase += (2 * Math.PI * (to + (from - to) * Math.exp(-time / 0.03))) / sampleRate
      // Mixes each new random value with the last result; the nearer smooth is to 1, the duller
      // the hiss.
      hiss = hiss * smooth + (chance.next() * 2 - 1) * (1 - smooth)
      // Rises over the first millisecond and falls over the last ten, so that the stroke neither
      // starts nor stops with a click.
      const end = Math.min(1, (stroke.length - index) / (0.01 * sampleRate), time / 0.001)
      stroke[index] = (Math.sin(phase) * (from > 0 ? 1 : 0) + hiss * noise) * Math.exp(-time / decay) * end
    }
    strokes.set(key, stroke)
  }
  return stroke
}

const isDrum = (name: string): name is DrumName => name in drums

/** Plays notes into a room; whatever still sounds at its end is cut off there. */
export function perform(notes: readonly Note[], length: number, sampleRate: number, echo: number): Stereo {
  // Here length counts samples, whereas a note's length is in seconds.
  const sound = { left: new Float32Array(length), right: new Float32Array(length) }
  for (const note of notes) {
    if (isDrum(note.instrument)) strike(sound, strokeOf(note.instrument, sampleRate), note, sampleRate)
    else play(sound, instruments[note.instrument], note, sampleRate)
  }
  resound(sound, sampleRate, echo)
  return sound
}

/**
 * The squares of both sides add up to the square of the level, so a sound keeps its power wherever
 * it is placed. In the middle, each side gets about 0.71 of it.
 */
const levelsAt = (place: number, level: number) => [
  level * Math.cos((place * Math.PI) / 2),
  level * Math.sin((place * Math.PI) / 2),
]

function strike({ left, right }: Stereo, stroke: Float32Array, note: Note, sampleRate: number): void {
  const [toLeft, toRight] = levelsAt(note.place, note.level) as [number, number]
  const start = Math.round(note.start * sampleRate)
  // Cuts the stroke at the end of the buffer. A note that starts after the end gives a negative
  // count, and the loop does not run.
  const count = Math.min(stroke.length, left.length - start)
  for (let index = 0; index < count; index++) {
    const value = stroke[index] as number
    left[start + index]! += value * toLeft
    right[start + index]! += value * toRight
  }
}

function play({ left, right }: Stereo, instrument: Instrument, note: Note, sampleRate: number): void {
  // All instruments are equally loud.
  const loudness = Math.hypot(...instrument.soft) * 1.1
  const [soft, bright] = [waveOf(instrument.soft, loudness), waveOf(instrument.bright, loudness)]
  const [toLeft, toRight] = levelsAt(note.place, note.level) as [number, number]
  // Table entries to move on for each sample: 440 Hz at 44100 samples a second makes about 40.9.
  const step = (frequencyOf(note.tone) * tableSize) / sampleRate
  const start = Math.round(note.start * sampleRate)
  // Nobody hears the rest of a tone that has faded to a tenth below others.
  const audible = Math.min(note.length, instrument.attack + instrument.decay * 2.2)
  const count = Math.min(Math.round(audible * sampleRate), left.length - start)
  // Half the count at most, here and for the release, so that a short note has risen fully before
  // it starts to fall.
  const attack = Math.min(instrument.attack * sampleRate, count / 2)
  const release = Math.min(Math.max(instrument.attack, 0.09) * sampleRate, count / 2)
  // A factor for one sample; multiplied over decay seconds it comes to 1/e, about 0.37. This
  // spares an exponential in the loop.
  const fade = Math.exp(-1 / (instrument.decay * sampleRate))
  const brightFade = Math.exp(-1 / (instrument.brightDecay * sampleRate))
  let [phase, strength, brightness] = [0, 1, 1]
  for (let index = 0; index < count; index++) {
    const at = phase | 0
    let value = ((soft[at] as number) + (bright[at] as number) * brightness) * strength
    if (index < attack) value *= index / attack
    if (count - index < release) value *= (count - index) / release
    left[start + index]! += value * toLeft
    right[start + index]! += value * toRight
    strength *= fade
    brightness *= brightFade
    phase += step
    // Taking away one period, rather than starting again at 0, keeps the fraction and with it the
    // pitch. Once is enough as long as step is below tableSize.
    if (phase >= tableSize) phase -= tableSize
  }
}

/** Four ways round a room, each of which feeds the others. */
function resound({ left, right }: Stereo, sampleRate: number, echo: number): void {
  // Unequal lengths keep the echoes from falling together: at 44100 Hz they are 1310, 1636, 1813
  // and 2351 samples.
  const lines = [0.0297, 0.0371, 0.0411, 0.0533].map(
    seconds => new Float32Array(Math.round(seconds * sampleRate)),
  ) as [Float32Array, Float32Array, Float32Array, Float32Array]
  const [first, second, third, fourth] = lines
  const damping = sampleRate > 30_000 ? 0.45 : 0.25
  let [a, b, c, d] = [0, 0, 0, 0]
  let [atA, atB, atC, atD] = [0, 0, 0, 0]
  for (let index = 0; index < left.length; index++) {
    // Reads what was written one line length ago, before the same slot is overwritten below.
    // Moving just part of the way towards it takes off some treble on each round.
    a += ((first[atA] as number) - a) * (1 - damping)
    b += ((second[atB] as number) - b) * (1 - damping)
    c += ((third[atC] as number) - c) * (1 - damping)
    d += ((fourth[atD] as number) - d) * (1 - damping)
    // Half the sum, taken from each value, spreads the sound over all four lines without adding
    // energy: 1, 0, 0, 0 becomes 0.5, -0.5, -0.5, -0.5. The factor 0.82 then makes each round
    // weaker, so the echo dies away.
    const all = (a + b + c + d) / 2
    const dryLeft = left[index] as number
    const dryRight = right[index] as number
    first[atA] = dryLeft * 0.5 + (a - all) * 0.82
    second[atB] = dryRight * 0.5 + (b - all) * 0.82
    third[atC] = dryLeft * 0.5 + (c - all) * 0.82
    fourth[atD] = dryRight * 0.5 + (d - all) * 0.82
    // echo scales what is heard, not what circulates; at 0 the mix stays as it was.
    left[index] = dryLeft + (a + d) * echo
    right[index] = dryRight + (b + c) * echo
    if (++atA === first.length) atA = 0
    if (++atB === second.length) atB = 0
    if (++atC === third.length) atC = 0
    if (++atD === fourth.length) atD = 0
  }
}
