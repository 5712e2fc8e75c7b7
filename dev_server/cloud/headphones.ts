/*
 * Builds the preset database from the tables below, anew for each request: first the vendors, then
 * each product followed by its equaliser preset. Products point to vendors, and presets to
 * products, by id.
 */
import { bytes } from '../http/answers.ts'
import { openTo } from './guards.ts'

const vendors = [
  { id: 'hollin', name: 'Hollin', official_name: 'Hollin Audio', blurb: 'Small workshop, large drivers.' },
  { id: 'verane', name: 'Vérane', official_name: 'Vérane Acoustique' },
  { id: 'okto', name: 'Okto', official_name: 'Okto Instruments' },
]

const band = (type: string, frequency: number, gain_db: number, q: number) => ({
  type,
  frequency,
  gain_db,
  q,
})

/**
 * The order within a row is id, vendor, name, subtype and bands. `as const` keeps the rows as
 * tuples, so that taking them apart in `database` gives each part its own type.
 */
const products = [
  [
    'hollin-h1',
    'hollin',
    'H1 Open',
    'over_the_ear',
    [band('low_shelf', 105, 5.5, 0.7), band('peak_dip', 3100, -2.4, 1.8)],
  ],
  [
    'hollin-h3',
    'hollin',
    'H3 Studio',
    'on_ear',
    [band('peak_dip', 220, -1.8, 1), band('high_shelf', 9000, 3.2, 0.7)],
  ],
  [
    'verane-lune',
    'verane',
    'Lune',
    'in_ear',
    [band('low_shelf', 90, 3, 0.7), band('peak_dip', 6200, -4.1, 3)],
  ],
  [
    'verane-brume',
    'verane',
    'Brume',
    'earbuds',
    [band('low_shelf', 140, 6.5, 0.7), band('peak_dip', 2400, 1.9, 1.4)],
  ],
  [
    'okto-8',
    'okto',
    'Eight',
    'over_the_ear',
    [band('peak_dip', 1700, 2.2, 1.2), band('high_shelf', 10500, -2.5, 0.7)],
  ],
] as const

/** The open database of headphone presets: one JSON object a line. */
function database(): string {
  const lines: unknown[] = vendors.map(({ id, ...data }) => ({ type: 'vendor', id, data }))
  for (const [id, vendor_id, name, subtype, bands] of products) {
    lines.push({ type: 'product', id, data: { vendor_id, name, type: 'headphones', subtype } })
    // Lowers the whole signal by the largest boost, so that no single band's boost lifts it above
    // its original level. For `hollin-h1` the gains are 5.5 and -2.4, which gives -5.5. The 0
    // keeps presets that only cut from being made louder.
    const gain_db = -Math.max(0, ...bands.map(({ gain_db }) => gain_db))
    const data = {
      product_id: id,
      author: 'Tarn listening room',
      type: 'parametric_eq',
      parameters: { gain_db, bands },
    }
    lines.push({
      type: 'eq',
      id: `${id}-flat`,
      data: { ...data, details: 'Measured, average of five units' },
    })
  }
  return `${lines.map(line => JSON.stringify(line)).join('\n')}\n`
}

export const headphoneRoutes = [
  openTo.anybody.get('/headphones/database_v1.jsonl', () => bytes('application/jsonl', database())),
]
