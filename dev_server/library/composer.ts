/*
 * Turns a piece into finished blocks of 16-bit stereo. The piece settles a style, a key, a tempo
 * and two themes; from these come lists of notes for each kind of part, `perform` turns a list
 * into sound, and blocks are cut from that sound with the tail of the part before mixed in. The
 * division into parts comes first, because the length of a bar and the ground tone are both bent
 * to fit whole blocks. Choices come from generators seeded with artist, name and part, not from
 * the clock. Two maps keep the sounds and blocks of one call, so a part that returns costs almost
 * nothing.
 */
import { Seeded } from './seeded.ts'
import { type Style, styleOf } from './styles.ts'
import { frequencyOf, type InstrumentName, type Note, perform, type Stereo } from './synthesiser.ts'

/** Steps above the key note, which is a part of all of them or goes well with them. */
const chordTones = {
  major: { I: [0, 4, 7], IV: [5, 9, 12], VI: [9, 12, 16], V: [7, 12, 14] },
  minor: { I: [0, 3, 7], IV: [5, 8, 12], VI: [8, 12, 15], V: [7, 10, 14] },
}
type Degree = keyof (typeof chordTones)['major']
/**
 * One chord a bar. Every row closes on V, which leads on to the next part; a part of fewer than
 * four bars stops before it gets there.
 */
const progressions: Degree[][] = [
  ['I', 'VI', 'IV', 'V'],
  ['I', 'IV', 'I', 'V'],
  ['I', 'IV', 'VI', 'V'],
  ['VI', 'IV', 'I', 'V'],
  ['IV', 'I', 'VI', 'V'],
  ['I', 'I', 'IV', 'V'],
]
/**
 * Semitones above the key note. `#toneAt` counts an octave as five steps, so both lists must keep
 * exactly five entries.
 */
const scales = { major: [0, 2, 4, 7, 9], minor: [0, 3, 5, 7, 10] }

/** The lengths of a melody's tones through two bars, in eighths. */
const rhythms: Record<number, number[][]> = {
  4: [
    [3, 1, 2, 2, 2, 2, 4],
    [2, 2, 3, 1, 4, 4],
    [4, 2, 2, 3, 1, 4],
    [1, 1, 2, 4, 1, 1, 2, 4],
    [6, 2, 2, 2, 4],
    [3, 3, 2, 3, 1, 4],
    [2, 1, 1, 4, 3, 1, 4],
  ],
  3: [
    [4, 2, 2, 2, 2],
    [3, 1, 2, 6],
    [2, 2, 2, 4, 2],
    [4, 1, 1, 4, 2],
  ],
}

export interface Piece {
  /** Who plays: an artist has instruments, a tempo and a mood of its own. */
  artist: string
  name: string
  /** From the widest to the narrowest. */
  genres: readonly string[]
  /** The tone on which everything rests, as MIDI counts them. */
  pitch: number
  /**
   * Met only to the nearest block, and never with fewer than two blocks.
   */
  seconds: number
}

export interface Block {
  left: Int16Array
  right: Int16Array
}

/** Music comes in as many of these, so that a file can be put together from encoded pieces. */
export const blockSize = 4096

type Part = 'opening' | 'verse' | 'chorus' | 'ending'
/** What comes after the opening, and again; the ending follows wherever the time is up. */
const form: Part[] = ['verse', 'verse', 'chorus', 'opening', 'verse', 'chorus', 'chorus']
const barsOfPart = 4

/** How long a part is still heard in the next one. */
const tailSeconds = 2
/**
 * The root mean square to which the notes of a part are brought, before the part's own factor: a
 * chorus gets 0.13 * 1.08 = 0.1404.
 */
const loudness = 0.13
const loudnessOf: Record<Part, number> = { opening: 0.85, verse: 0.95, chorus: 1.08, ending: 0.8 }
const groundLevel = 0.065

/**
 * Composes and plays a track: an opening, verses and refrains that come again, and an ending. Blocks that sound the same
 * are the same object.
 */
export function playPiece(piece: Piece, sampleRate: number): Block[] {
  const composer = new Composer(piece)
  const blockSeconds = blockSize / sampleRate
  const count = Math.max(2, Math.round(piece.seconds / blockSeconds))
  const barBlocks = composer.barSeconds / blockSeconds
  // All parts are equally long, and the tempo gives way until that comes out even.
  const leastEnding = Math.min(count >> 1, Math.ceil(barBlocks * 1.5))
  // For 180 seconds at 44100 Hz and bars of 2 seconds, count is 1938 and a bar 21.5 blocks, so 33
  // blocks are held back for the ending. The other 1905 make 22 parts of 86 blocks, with bars of
  // 1.997 seconds. What the rounding down leaves over goes to the ending, which gets 46 blocks.
  const partCount = Math.max(1, Math.round((count - leastEnding) / (barBlocks * barsOfPart)))
  const partBlocks = Math.floor((count - leastEnding) / partCount)
  const bars = Math.max(1, Math.min(barsOfPart, Math.round(partBlocks / barBlocks)))
  const barSeconds = (partBlocks * blockSeconds) / bars

  // A whole number of periods fits into a part, so the ground tone never breaks off.
  const partSeconds = partBlocks * blockSeconds
  // With parts of 7.988 seconds, 130.81 Hz would make 1044.9 periods; it becomes 1045 periods, or
  // 130.83 Hz.
  const frequency = Math.round(frequencyOf(piece.pitch) * partSeconds) / partSeconds

  const played = new Map<Part, Stereo>()
  const blocks = new Map<string, Block>()
  const tailBlocks = Math.ceil(tailSeconds / blockSeconds)
  // Plays a part once, with room behind it for its tail. The hum has to come after the levelling:
  // it then has the same strength under every part, however much the notes were raised or lowered.
  const soundOf = (part: Part) => {
    const known = played.get(part)
    if (known) return known
    const length = (part === 'ending' ? count - partCount * partBlocks : partBlocks) * blockSize
    const notes =
      part === 'ending'
        ? composer.ending(barSeconds, length / sampleRate)
        : composer.part(part, bars, barSeconds)
    const sound = perform(notes, length + tailBlocks * blockSize, sampleRate, composer.style.echo)
    level(sound, length, loudness * loudnessOf[part])
    hum(sound, length, frequency, sampleRate)
    played.set(part, sound)
    return sound
  }
  // With several parts, place 0 is the opening, and place 1 gives form[7 % 7], the first verse;
  // place 8 starts the form again. A single part before the ending gives form[6], a chorus.
  const partOf = (place: number): Part => {
    if (place === partCount) return 'ending'
    return place === 0 && partCount > 1 ? 'opening' : (form[(place + 6) % form.length] as Part)
  }

  return Array.from({ length: count }, (_, index) => {
    const place = Math.min(partCount, Math.floor(index / partBlocks))
    const own = index - place * partBlocks
    // Only the first blocks of a part still carry the one before it. The limit of `tailBlocks`
    // also keeps the reading below within the room that `soundOf` added.
    const before = place > 0 && own < tailBlocks ? partOf(place - 1) : undefined
    // The very first block has a key of its own because it rises from silence. A block found here
    // is handed out again as the same object, so whoever receives the list must not change its
    // samples in place.
    const key = `${partOf(place)} ${own} ${before} ${index === 0}`
    const known = blocks.get(key)
    if (known) return known
    const sounds = [{ sound: soundOf(partOf(place)), from: own * blockSize }]
    if (before) sounds.push({ sound: soundOf(before), from: (partBlocks + own) * blockSize })
    const left = count - index
    // About three seconds, or half of a very short track. The volume at the end of a block is
    // worked out like that at the start of the next, so there is no step: with 33 fading blocks
    // the last one goes from 1/33 to 0.
    const fading = Math.min(count >> 1, Math.ceil(3 / blockSeconds))
    const isFirst = index === 0
    const block = mixed(sounds, {
      from: isFirst ? 0 : Math.min(1, left / fading),
      to: Math.min(1, (left - 1) / fading),
    })
    blocks.set(key, block)
    return block
  })
}

/** Makes the first samples as loud as they should be, and all of it by the same factor. */
function level({ left, right }: Stereo, length: number, wanted: number): void {
  let sum = 0
  for (let index = 0; index < length; index++)
    sum += (left[index] as number) ** 2 + (right[index] as number) ** 2
  // The mean is taken over both channels, without the tail. The tail still gets the same factor,
  // or the sound would jump where the next part takes over. The tiny addend prevents a division by
  // zero when a part is silent.
  const factor = wanted / Math.sqrt(sum / (2 * length) + 1e-9)
  for (let index = 0; index < left.length; index++) {
    left[index]! *= factor
    right[index]! *= factor
  }
}

/** The ground tone, which swells a little and is there all the time. */
function hum({ left, right }: Stereo, length: number, frequency: number, sampleRate: number): void {
  // A point is turned round the circle by the same angle for each sample, which saves a sine per
  // sample. It starts at a sine of 0, and since the frequency gives a full part whole periods, the
  // next part takes up where this one stops.
  const turn = (2 * Math.PI * frequency) / sampleRate
  const [cosine, sine] = [Math.cos(turn), Math.sin(turn)]
  let [x, y] = [1, 0]
  for (let index = 0; index < length; index++) {
    const place = index / length
    // The swell is 0.8 at both ends and 1.2 in the middle, so parts of any length join at the same
    // strength.
    const value = y * groundLevel * (0.8 + 1.6 * place * (1 - place))
    left[index]! += value
    right[index]! += value
    const next = x * cosine - y * sine
    y = x * sine + y * cosine
    x = next
  }
}

/** Loud moments become rounder, as on tape, and never break. */
const rounded = (value: number) => {
  // The curve reaches exactly 1 at 3 and would go on growing beyond it, hence the limits. An input
  // of 1 gives 28 / 36, about 24889, and nothing exceeds 32000, which fits into 16 bits.
  const held = Math.max(-3, Math.min(3, value))
  return ((held * (27 + held * held)) / (27 + 9 * held * held)) * 32000
}

function mixed(
  sounds: readonly { sound: Stereo; from: number }[],
  volume: { from: number; to: number },
): Block {
  const [own, before] = sounds
  const change = (volume.to - volume.from) / blockSize
  const mix = (side: keyof Stereo) => {
    // The slice is a copy, which matters: the tail is added to it below, and the sound itself is
    // used again for other blocks.
    const samples = own?.sound[side].slice(own.from, own.from + blockSize) ?? new Float32Array(blockSize)
    const result = new Int16Array(blockSize)
    const tail = before?.sound[side]
    if (before && tail)
      for (let index = 0; index < blockSize; index++) samples[index]! += tail[before.from + index]!
    for (let index = 0; index < blockSize; index++)
      result[index] = rounded(samples[index]! * (volume.from + change * index))
    return result
  }
  return { left: mix('left'), right: mix('right') }
}

/** Writes the notes of a track. */
class Composer {
  readonly style: Style
  readonly barSeconds: number
  readonly #pitch: number
  readonly #beats: number
  readonly #key: 'major' | 'minor'
  readonly #lead: InstrumentName
  readonly #progressions: Degree[][]
  readonly #themes: Record<'verse' | 'chorus', { rhythm: number[]; steps: number[] }>

  constructor({ artist, name, genres, pitch }: Piece) {
    this.style = styleOf(genres)
    this.#pitch = pitch
    const { tempo, leads, minor, waltzes } = this.style
    // What is drawn from `taste` belongs to the artist, what is drawn from `chance` to the single
    // piece. So the pieces of an artist resemble each other without being the same.
    const taste = new Seeded(artist)
    const chance = new Seeded(name)
    this.#lead = chance.next() < 0.75 ? taste.pick(leads) : chance.pick(leads)
    // The style and the artist weigh equally: with 0.6 for the style and 0.2 drawn for the artist,
    // four pieces in ten are in minor.
    this.#key = chance.next() < (minor + taste.next()) / 2 ? 'minor' : 'major'
    this.#beats = waltzes && chance.next() < 0.3 ? 3 : 4
    const middle = taste.between(...tempo)
    this.barSeconds =
      (this.#beats * 60) / Math.max(tempo[0], Math.min(tempo[1], middle * chance.between(0.92, 1.08)))
    const first = chance.below(progressions.length)
    // The second is 1 to 5 places further round the table of six, so verse and chorus never share
    // a progression.
    this.#progressions = [first, first + 1 + chance.below(progressions.length - 1)].map(
      index => progressions[index % progressions.length] as Degree[],
    )
    // A walk in small steps that stays within three of its height: the verse moves between -2 and
    // 4, the chorus between 1 and 7. There is one step for each length in the rhythm.
    const theme = (height: number) => {
      const rhythm = chance.pick(rhythms[this.#beats] as number[][])
      let step = height
      const steps = rhythm.map(() => {
        step += chance.pick([-2, -1, -1, 0, 1, 1, 2])
        step = Math.max(height - 3, Math.min(height + 3, step))
        return step
      })
      return { rhythm, steps }
    }
    this.#themes = { verse: theme(1), chorus: theme(4) }
  }

  part(part: Exclude<Part, 'ending'>, bars: number, barSeconds: number): Note[] {
    const notes: Note[] = []
    const eighths = this.#beats * 2
    const { chords, figure, pad, bass = [], drums = [], swing = 0 } = this.style
    const progression = this.#progressions[part === 'chorus' ? 1 : 0] as Degree[]
    // Swing delays only the odd eighths, by a fraction of an eighth. With 8 eighths, swing 0.3 and
    // bars of 2 seconds, eighth 3 of bar 1 falls on 2.825 seconds instead of 2.75.
    const timeOf = (bar: number, eighth: number) =>
      (bar + (eighth + (eighth % 2 === 1 ? swing : 0)) / eighths) * barSeconds
    const chance = new Seeded(part)
    for (let bar = 0; bar < bars; bar++) {
      const tones = this.#chord(progression[bar % progression.length] as Degree)
      for (const [index, tone] of tones.entries()) {
        const [instrument, strength] = pad
        notes.push({
          instrument,
          tone,
          start: bar * barSeconds,
          length: barSeconds + 0.5,
          level: 0.05 * strength,
          place: 0.15 + index * 0.35,
        })
      }
      const root = this.#bass(progression[bar % progression.length] as Degree)
      for (const eighth of bass) {
        // The patterns of a style may count eight eighths; in a bar of three beats those from 6 on
        // are left out, or they would sound in the next bar.
        if (eighth >= eighths) continue
        notes.push({
          instrument: 'bass',
          tone: root,
          start: timeOf(bar, eighth),
          length: (barSeconds / this.#beats) * 1.4,
          level: eighth === 0 ? 0.15 : 0.11,
          place: 0.5,
        })
      }
      for (const [eighth, which] of figure) {
        if (eighth >= eighths) continue
        const chosen = which === undefined ? tones : [this.#toneOf(tones, which)]
        for (const [index, tone] of chosen.entries()) {
          notes.push({
            instrument: chords,
            tone,
            // Hands don't strike all strings at once.
            start: timeOf(bar, eighth) + index * 0.012,
            length: Math.min(barSeconds, 1.6),
            level: (which === undefined ? 0.06 : 0.1) * (eighth === 0 ? 1.1 : chance.between(0.75, 1)),
            place: 0.3 + index * 0.05,
          })
        }
      }
      // An opening has chords and bass alone: neither drums nor, below, a melody.
      if (part === 'opening') continue
      for (const [drum, strength, ...hits] of drums) {
        for (const eighth of hits) {
          if (eighth >= eighths) continue
          const place = drum === 'kick' ? 0.5 : drum === 'snare' ? 0.45 : 0.66
          const touch = eighth % 2 === 1 ? 0.6 : 1
          notes.push({
            instrument: drum,
            tone: 0,
            start: timeOf(bar, eighth),
            length: 1,
            level: strength * touch,
            place,
          })
        }
      }
    }
    if (part !== 'opening') notes.push(...this.#melody(part, bars, barSeconds, progression, timeOf))
    return notes
  }

  /** The last chord, from below to above, and time for it to go. */
  ending(barSeconds: number, seconds: number): Note[] {
    const tones = this.#chord('I')
    const { chords, pad } = this.style
    const beat = barSeconds / this.#beats
    // The chord and its octave above. The gaps between the strokes grow: with a beat of 0.5
    // seconds the sixth comes at 1.625 seconds rather than 1.25.
    const rising = [...tones, ...tones.map(tone => tone + 12)]
    return [
      ...tones.map((tone, index) => ({
        instrument: pad[0],
        tone,
        start: 0,
        length: seconds + 1,
        level: 0.05 * Math.max(0.5, pad[1]),
        place: 0.15 + index * 0.35,
      })),
      ...rising.map((tone, index) => ({
        instrument: chords,
        tone,
        start: index * beat * 0.5 * (1 + index * 0.06),
        length: seconds,
        level: 0.1,
        place: 0.3 + index * 0.07,
      })),
      { instrument: 'bass', tone: this.#bass('I'), start: 0, length: seconds, level: 0.13, place: 0.5 },
      {
        instrument: this.#lead,
        tone: this.#toneAt(5),
        start: 0,
        length: barSeconds,
        level: 0.13,
        place: 0.6,
      },
    ]
  }

  #melody(
    part: 'verse' | 'chorus',
    bars: number,
    barSeconds: number,
    progression: Degree[],
    timeOf: (bar: number, eighth: number) => number,
  ): Note[] {
    const notes: Note[] = []
    const { rhythm, steps } = this.#themes[part]
    const eighths = this.#beats * 2
    const chance = new Seeded(`${part}${steps}`)
    for (let first = 0; first < bars; first += 2) {
      let at = 0
      for (const [index, length] of rhythm.entries()) {
        const bar = first + Math.floor(at / eighths)
        const eighth = at % eighths
        // Advanced before the tests that may skip a tone, so that a skipped tone leaves a rest and
        // the later ones keep their places.
        at += length
        if (bar >= bars) break
        const isLast = bar >= bars - 1 && index === rhythm.length - 1
        const isStrong = eighth % 4 === 0
        // Only weak tones may be dropped; those on eighths 0 and 4 and the very last one stay.
        if (!isStrong && !isLast && chance.next() > (this.style.density ?? 1)) continue
        const chord = chordTones[this.#key][progression[bar % progression.length] as Degree]
        // When the theme comes a second time, its last two tones lie a step lower, like an answer.
        let step = (steps[index] as number) + (first > 0 && index >= rhythm.length - 2 ? -1 : 0)
        // On the beat a melody rests on the chord; the tone below is never far from it.
        const fits = (step: number) =>
          chord.some(tone => (tone - this.#toneAt(step) + this.#pitch + 120) % 12 === 0)
        // This ends because every chord shares a tone with its scale. Over IV in major, step 2 (4
        // semitones) and step 1 (2) don't fit, and step 0 does.
        if (isStrong || isLast) while (!fits(step)) step--
        const beat = barSeconds / this.#beats
        notes.push({
          instrument: this.#lead,
          tone: this.#toneAt(step),
          start: timeOf(bar, eighth),
          length: Math.max(0.35, (length / 2) * beat * 1.05),
          level: (isStrong ? 0.2 : 0.165) * chance.between(0.88, 1),
          place: 0.6,
        })
      }
    }
    return notes
  }

  /** A tone of the melody, counted in the five of its scale. */
  #toneAt(step: number): number {
    // The base is the key note in the octave nearest to 70: 72 for a pitch of 48. Rounding down
    // makes negative steps work too: in major, step 6 is 14 above the base and step -1 is 3 below
    // it.
    const octave = Math.floor(step / 5)
    const base = this.#pitch + 12 * Math.round((70 - this.#pitch) / 12)
    return base + octave * 12 + (scales[this.#key][step - octave * 5] as number)
  }

  /** Close together, and clear of the ground tone. */
  #chord(degree: Degree): number[] {
    // Each tone is moved by octaves until it lies 5 to 16 semitones above the key note: 0, 4, 7
    // becomes 12, 16, 7, then sorted 7, 12, 16. The sorting touches only the new list, not the
    // table.
    const tones = chordTones[this.#key][degree].map(tone => this.#pitch + 5 + ((tone - 5 + 120) % 12))
    return tones.sort((one, other) => one - other)
  }

  #toneOf(tones: number[], which: number): number {
    // Numbers past the end go on an octave higher: of three tones, number 4 is the second one plus
    // 12.
    return (tones[which % tones.length] as number) + 12 * Math.floor(which / tones.length)
  }

  #bass(degree: Degree): number {
    const tone = this.#pitch + ((chordTones[this.#key][degree][0] as number) % 12)
    return tone > 52 ? tone - 12 : tone > 40 ? tone - 12 : tone
  }
}
