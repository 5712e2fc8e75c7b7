/*
 * Generates the preset database from the list of makers. `objects` walks makers and models and
 * yields a vendor before its products and a product before its presets; `presetsOf` draws one
 * correction for a model and lets the authors vary it. The product id seeds the draws, so nothing
 * has to be stored.
 */
import { Seeded } from '../../library/seeded.ts'
import { type Maker, makers, type Shape } from './makers.ts'

interface Band {
  type: 'low_shelf' | 'high_shelf' | 'peak_dip'
  frequency: number
  gain_db: number
  q: number
}

/**
 * Rounds to the nearest multiple: 3127 with a step of 10 becomes 3130.
 */
const rounded = (value: number, step: number) => Math.round(value / step) * step
const band = (type: Band['type'], frequency: number, gain: number, q: number): Band => ({
  type,
  frequency: rounded(frequency, frequency < 1000 ? 1 : 10),
  gain_db: Number(gain.toFixed(1)),
  q: Number(q.toFixed(2)),
})

/** What is needed to make headphones of this kind sound even. */
function correction(chance: Seeded, shape: Shape): Band[] {
  // Small shapes get more bass, 4 to 8 dB instead of 0.5 to 5.5. The draws below share one
  // sequence, so adding or moving one changes those that follow.
  const isSmall = shape === 'earbuds' || shape === 'on_ear'
  return [
    band('low_shelf', 105, chance.between(isSmall ? 4 : 0.5, isSmall ? 8 : 5.5), 0.7),
    band('peak_dip', chance.between(160, 320), chance.between(-4, -0.5), chance.between(0.6, 1.2)),
    band('peak_dip', chance.between(900, 1900), chance.between(-2.5, 3), chance.between(1, 2)),
    band('peak_dip', chance.between(2800, 4200), chance.between(-3.5, 4.5), chance.between(1.4, 2.6)),
    band('peak_dip', chance.between(5400, 7800), chance.between(-6, -1), chance.between(2.5, 5)),
    band('high_shelf', 10_000, chance.between(-4, 3), 0.7),
  ]
}

interface Author {
  id: string
  author: string
  details?: string
  link?: string
  /** Of all models. */
  part: number
  /**
   * Receives the list that all authors of a model share, so it must return a new list rather than
   * alter this one.
   */
  change(bands: Band[]): Band[]
}

const authors: readonly Author[] = [
  {
    id: 'room',
    author: 'Tarn listening room',
    details: 'Measured, average of five units',
    part: 1,
    change: bands => bands,
  },
  {
    id: 'field',
    author: 'Quiet Field Lab',
    details: 'Measured on an artificial head. Neutral, with a little less in the lowest octave.',
    link: 'https://quietfield.test/curves',
    part: 0.7,
    change: bands => [band('peak_dip', 32, -1.5, 1), ...bands],
  },
  {
    id: 'marran',
    author: 'Ilse Marran',
    details: 'By ear, warm',
    part: 0.5,
    // Takes the low shelf by its place, so `correction` must keep it first. A bass gain of 3
    // becomes 5.5, at 120 instead of 105 Hz.
    change: ([bass, ...others]) => [band('low_shelf', 120, bass!.gain_db + 2.5, 0.7), ...others],
  },
  {
    id: 'late',
    author: 'late_night_tapes',
    part: 0.25,
    change: bands => [...bands, band('high_shelf', 6500, -3, 0.6)],
  },
]

/**
 * Each run of other characters becomes one hyphen: `MR-70 II` of `maruno` gives `maruno-mr-70-ii`.
 * The id also names the line art and seeds the presets, so a change here alters both.
 */
export const productIdOf = (maker: Maker, model: string) =>
  `${maker.id}-${model
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')}`

function* presetsOf(product_id: string, shape: Shape) {
  const chance = new Seeded(product_id)
  const bands = correction(chance, shape)
  for (const { id, part, change, ...data } of authors) {
    // One number is drawn for each author, even one who is then left out. A part of 0.7 keeps
    // those below 0.7.
    if (chance.next() >= part) continue
    const own = change(bands)
    // Makes up for the largest boost: gains of 5.5, -2 and 1 give -5.5.
    const gain_db = -Math.max(0, ...own.map(({ gain_db }) => gain_db))
    const parameters = { gain_db, bands: own }
    yield {
      type: 'eq',
      id: `${product_id}-${id}`,
      data: { product_id, ...data, type: 'parametric_eq', parameters },
    }
  }
}

function* objects() {
  for (const maker of makers) {
    const { id: vendor_id, models, mark, ...data } = maker
    // Without a mark the logo is undefined, and `JSON.stringify` leaves the property out.
    yield { type: 'vendor', id: vendor_id, data: { ...data, logo: mark && `logos/${vendor_id}.png` } }
    for (const [name, subtype, blurb] of models) {
      const id = productIdOf(maker, name)
      const art = { line_art_96x64_png: `line_art/${id}.png` }
      yield {
        type: 'product',
        id,
        data: { vendor_id, name, type: 'headphones', subtype, blurb, ...art },
      }
      // Prototypes are listed as products but get no presets.
      if (!name.startsWith('Prototype')) yield* presetsOf(id, subtype)
    }
  }
}

/** The open database of headphone presets: one JSON object a line. */
export const database = (): string => [...objects()].map(object => `${JSON.stringify(object)}\n`).join('')
