/**
 * Holds the makers and models from which the preset database and the pictures are made. The
 * database turns them into vendor and product lines in the order given here and draws corrections
 * by shape; the pictures use a maker's mark for its logo and a model's shape for its outline. A
 * new shape therefore needs an entry in `drawings`, and a choice in `correction`, which treats any
 * shape that it doesn't name as a large one.
 */
export type Shape = 'over_the_ear' | 'on_ear' | 'in_ear' | 'earbuds'

/**
 * The id begins the id of each model and names the logo, as in `ovado-four` and `logos/ovado.png`,
 * so changing it renames these and gives the models other presets. It must be unique among the
 * makers. Of the rest, `models` and `mark` stay out of the vendor's data, and an optional text
 * that is absent is absent there too.
 */
export interface Maker {
  id: string
  name: string
  official_name?: string
  blurb: string
  /** A drawing 100 wide and 60 high, and the lettering below it. Who has none shows its name. */
  mark?: { path: string; isFilled?: boolean; font: string; color: string }
  /**
   * The name makes the second half of the product id: `H1 Open` of `hollin` becomes
   * `hollin-h1-open`. Two names of one maker that differ only in case or punctuation would get the
   * same id. A name that starts with `Prototype` also keeps the model from getting presets, and
   * renaming a model draws new ones, as the id is their seed.
   */
  models: readonly (readonly [name: string, shape: Shape, blurb?: string])[]
}

/** Headphones that nobody sells. */
export const makers: readonly Maker[] = [
  {
    id: 'hollin',
    name: 'Hollin',
    official_name: 'Hollin Audio',
    blurb: 'Small workshop, large drivers.',
    mark: {
      path: 'M32 8v44M68 8v44M32 30c12-14 24 14 36 0',
      font: 'bold 22px Lato',
      color: '#7a2e2b',
    },
    models: [
      ['H1 Open', 'over_the_ear', 'The one they began with, open at the back.'],
      ['H1 Closed', 'over_the_ear'],
      ['H3 Studio', 'on_ear'],
      ['H5 Reference', 'over_the_ear'],
      ['Pocket', 'in_ear'],
    ],
  },
  {
    id: 'verane',
    name: 'Vérane',
    official_name: 'Vérane Acoustique',
    blurb: 'Lacquer, wool and a light hand with the treble.',
    mark: {
      path: 'M62 6a26 26 0 1 0 0 48a20 20 0 0 1 0-48z',
      isFilled: true,
      font: '24px Grifo S',
      color: '#274a63',
    },
    models: [
      ['Lune', 'in_ear'],
      ['Lune Noire', 'in_ear'],
      ['Brume', 'earbuds'],
      ['Marée', 'over_the_ear'],
    ],
  },
  {
    id: 'ovado',
    name: 'Ovado',
    official_name: 'Ovado Instruments',
    blurb: 'Measured twice, glued once.',
    mark: {
      path: 'M50 8a30 22 0 1 0 .1 0zM50 20a14 10 0 1 0 .1 0z',
      font: 'bold 20px Lato',
      color: '#1d1d22',
    },
    models: [
      ['Eight', 'over_the_ear'],
      ['Eight Wireless', 'over_the_ear'],
      ['Four', 'on_ear'],
      ['Two', 'earbuds'],
    ],
  },
  {
    id: 'brandsund',
    name: 'Brandsund',
    official_name: 'Brandsund Lyd',
    blurb: 'From an island with two roads and one recording studio.',
    mark: {
      path: 'M14 22c12-12 24 12 36 0s24 12 36 0M14 38c12-12 24 12 36 0s24 12 36 0',
      font: '20px Lato',
      color: '#0f5a5e',
    },
    models: [
      ['Skjær', 'over_the_ear'],
      ['Fyr', 'over_the_ear'],
      ['Holme Mini', 'on_ear'],
      ['Naust', 'in_ear'],
    ],
  },
  {
    id: 'maruno',
    name: 'Maruno',
    blurb: 'Three generations of transformers, one of headphones.',
    mark: { path: 'M50 6a24 24 0 1 0 .1 0z', isFilled: true, font: 'bold 18px Lato', color: '#c0392b' },
    models: [
      ['MR-70', 'over_the_ear'],
      ['MR-70 II', 'over_the_ear', 'As the MR-70, with softer pads that took away some of its bass.'],
      ['MR-200', 'over_the_ear'],
      ['ME-12', 'in_ear'],
      ['ME-5', 'in_ear'],
    ],
  },
  {
    id: 'quillon',
    name: 'Quillon & Daughters',
    official_name: 'Quillon & Daughters Ltd',
    blurb: 'Turned from orchard wood.',
    models: [
      ['Medlar', 'over_the_ear'],
      ['Damson', 'on_ear'],
    ],
  },
  {
    id: 'tovik',
    name: 'Tovik',
    blurb: 'For trains, runs and rain.',
    mark: { path: 'M20 12h60M50 12l-18 40M50 12l18 40', font: 'bold 22px Lato', color: '#e0662b' },
    models: [
      ['Run', 'earbuds'],
      ['Run Pro', 'in_ear'],
      ['Commute', 'over_the_ear'],
      ['Commute Light', 'on_ear'],
    ],
  },
  {
    id: 'palissandre',
    name: 'Palissandre',
    blurb: 'Planar drivers as thin as a whisper.',
    mark: {
      path: 'M26 10v40M34 10v40M42 10v40M50 10v40M58 10v40M66 10v40M74 10v40',
      font: '18px Grifo S',
      color: '#5b3a24',
    },
    models: [
      ['Plan I', 'over_the_ear'],
      ['Plan II', 'over_the_ear'],
      ['Prototype 0', 'over_the_ear', 'Only nine were made, and nobody has measured one yet.'],
    ],
  },
]
