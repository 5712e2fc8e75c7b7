import type { DrumName, InstrumentName } from './synthesiser.ts'

/** How a kind of music is played. Times are eighths of a bar's beats. */
export interface Style {
  /** Beats a minute. */
  tempo: [slowest: number, fastest: number]
  leads: InstrumentName[]
  /** What plays the chords, and when which of their tones; all of them at once where none is named. */
  chords: InstrumentName
  figure: readonly (readonly [eighth: number, tone?: number])[]
  /** The soft ground below everything, and how loud it is. */
  pad: [instrument: InstrumentName, level: number]
  bass?: readonly number[]
  drums?: readonly (readonly [drum: DrumName, level: number, ...eighths: number[]])[]
  /** How late every second eighth comes, as a part of an eighth. */
  swing?: number
  /** How often it is in a minor key, from 0 to 1. */
  minor: number
  /** Some pieces may have three beats. */
  waltzes?: boolean
  /** How many tones a melody has: 1 is as many as its rhythm allows. */
  density?: number
  echo: number
}

const arpeggio = [
  [0, 0],
  [1, 1],
  [2, 2],
  [3, 1],
  [4, 3],
  [5, 1],
  [6, 2],
  [7, 1],
] as const
const ballad = [
  [0, 0],
  [2, 1],
  [3, 2],
  [4, 3],
  [6, 2],
  [7, 1],
] as const
const strummed = [[0], [3], [4], [6], [7]] as const

const folk: Style = {
  tempo: [84, 108],
  leads: ['mandolin', 'flute', 'violin'],
  chords: 'guitar',
  figure: arpeggio,
  pad: ['strings', 0.5],
  bass: [0, 4],
  minor: 0.35,
  waltzes: true,
  echo: 0.22,
}
const jazz: Style = {
  tempo: [96, 126],
  leads: ['vibraphone', 'piano', 'clarinet'],
  chords: 'piano',
  figure: [[0], [3], [6]],
  pad: ['air', 0.4],
  bass: [0, 2, 4, 6],
  drums: [
    ['brush', 0.13, 2, 6],
    ['hat', 0.1, 0, 2, 3, 4, 6, 7],
  ],
  swing: 0.34,
  minor: 0.5,
  echo: 0.2,
}
const classical: Style = {
  tempo: [72, 96],
  leads: ['violin', 'clarinet', 'flute'],
  chords: 'strings',
  figure: [[0], [4]],
  pad: ['strings', 0.9],
  bass: [0, 4],
  minor: 0.55,
  waltzes: true,
  echo: 0.34,
}
const pop: Style = {
  tempo: [92, 118],
  leads: ['electricPiano', 'bell', 'flute'],
  chords: 'guitar',
  figure: strummed,
  pad: ['strings', 0.6],
  bass: [0, 3, 4, 6],
  drums: [
    ['kick', 0.42, 0, 4, 5],
    ['snare', 0.16, 2, 6],
    ['hat', 0.12, 0, 1, 2, 3, 4, 5, 6, 7],
  ],
  minor: 0.3,
  echo: 0.22,
}
const electronic: Style = {
  tempo: [88, 112],
  leads: ['bell', 'electricPiano'],
  chords: 'electricPiano',
  figure: [
    [0, 0],
    [1, 2],
    [3, 1],
    [4, 3],
    [6, 2],
    [7, 0],
  ],
  pad: ['air', 0.9],
  bass: [0, 3, 6],
  drums: [
    ['kick', 0.45, 0, 2, 4, 6],
    ['hat', 0.13, 1, 3, 5, 7],
    ['brush', 0.08, 2, 6],
  ],
  minor: 0.7,
  density: 0.7,
  echo: 0.32,
}

/** By genre. */
const styles: Record<string, Style> = {
  Folk: folk,
  'Jam Grass': {
    ...folk,
    tempo: [108, 126],
    leads: ['mandolin', 'violin'],
    bass: [0, 2, 4, 6],
    waltzes: false,
    minor: 0.15,
  },
  'Singer-Songwriter': {
    ...folk,
    tempo: [76, 96],
    leads: ['guitar', 'piano'],
    figure: ballad,
    density: 0.75,
    minor: 0.2,
  },
  Jazz: jazz,
  'Vocal Jazz': {
    ...jazz,
    tempo: [72, 92],
    leads: ['clarinet', 'vibraphone'],
    drums: [['brush', 0.15, 0, 2, 4, 6]],
    bass: [0, 4],
  },
  'Modern Big Band': { ...jazz, leads: ['horn', 'clarinet'], pad: ['horn', 0.22] },
  Classical: classical,
  Baroque: {
    ...classical,
    leads: ['harpsichord', 'flute'],
    chords: 'harpsichord',
    figure: arpeggio,
    pad: ['strings', 0.35],
  },
  'Solo Piano': {
    ...classical,
    tempo: [60, 84],
    leads: ['piano'],
    chords: 'piano',
    figure: ballad,
    pad: ['air', 0.25],
  },
  'Pop/Rock': pop,
  'Dream Pop': {
    ...pop,
    tempo: [78, 96],
    leads: ['bell', 'electricPiano'],
    figure: arpeggio,
    pad: ['air', 0.9],
    echo: 0.34,
  },
  'Post-Rock': {
    ...pop,
    tempo: [72, 90],
    leads: ['guitar', 'bell'],
    figure: arpeggio,
    pad: ['strings', 1],
    minor: 0.7,
    density: 0.6,
    echo: 0.36,
  },
  Electronic: electronic,
  Ambient: {
    ...electronic,
    tempo: [52, 66],
    leads: ['bell', 'piano', 'air'],
    figure: [
      [0, 0],
      [3, 2],
      [6, 3],
    ],
    pad: ['air', 2.4],
    bass: [],
    drums: [],
    minor: 0.4,
    density: 0.45,
    echo: 0.42,
  },
  'R&B': {
    ...pop,
    tempo: [66, 84],
    leads: ['flute', 'electricPiano', 'vibraphone'],
    chords: 'electricPiano',
    figure: [[0], [3], [6]],
    pad: ['air', 0.6],
    bass: [0, 3, 5],
    drums: [
      ['kick', 0.42, 0, 3, 5],
      ['snare', 0.13, 2, 6],
      ['hat', 0.1, 0, 1, 2, 3, 4, 5, 6, 7],
    ],
    swing: 0.18,
    minor: 0.6,
  },
  Latin: {
    ...pop,
    tempo: [88, 108],
    leads: ['flute', 'horn', 'mandolin'],
    figure: [[0, 0], [1, 2], [3], [4, 1], [6], [7, 2]],
    pad: ['strings', 0.3],
    bass: [0, 3, 6],
    drums: [
      ['stick', 0.1, 0, 3, 6],
      ['brush', 0.08, 1, 2, 4, 5, 7],
      ['kick', 0.25, 3, 7],
    ],
    minor: 0.6,
  },
  'Hip-Hop': {
    ...pop,
    tempo: [78, 92],
    leads: ['vibraphone', 'bell', 'piano'],
    chords: 'electricPiano',
    figure: [[0], [3]],
    pad: ['air', 0.5],
    bass: [0, 3, 5],
    drums: [
      ['kick', 0.5, 0, 3, 5],
      ['snare', 0.2, 2, 6],
      ['hat', 0.12, 0, 1, 2, 3, 4, 5, 6, 7],
    ],
    swing: 0.3,
    minor: 0.8,
    density: 0.6,
  },
}

/** The narrowest of the genres that has a way of its own. */
export const styleOf = (genres: readonly string[]): Style =>
  genres.flatMap(genre => styles[genre] ?? []).at(-1) ?? pop
