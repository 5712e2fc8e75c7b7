import * as z from 'zod'
import { type JsonObject, orElse, orNone, renamed, snakeKeyed, wholeNumber } from '#common/json_records.ts'
import { keyedAs } from './keyed_as.ts'
import { type ParametricEqBand, ParametricEqBandType, type ParametricEqSettings } from './parametric_eq.ts'

// The records of the open headphone database. A chosen preset is also kept with the sound-processing settings, so that
// it works without the database.

export const EqualizerBand = snakeKeyed(
  z.object({
    type: ParametricEqBandType,
    frequency: z.number(),
    gainDb: orElse(z.number(), () => 0),
    q: orNone(z.number()),
    /** In dB per octave. */
    slope: orNone(wholeNumber),
  }),
)
export type EqualizerBand = z.infer<typeof EqualizerBand>

export const EqualizerParameters = snakeKeyed(z.object({ gainDb: z.number(), bands: z.array(EqualizerBand) }))
export type EqualizerParameters = z.infer<typeof EqualizerParameters>

const fromEqualizerBand = ({ type, frequency, gainDb, q, slope }: EqualizerBand): ParametricEqBand => ({
  type,
  isEnabled: true,
  frequency: Math.trunc(frequency),
  gainDb,
  q,
  slope,
})

/** What a preset for headphones does, as a parametric equaliser. */
export const fromEqualizerParameters = (
  { gainDb, bands }: EqualizerParameters,
  isEnabled: boolean,
): ParametricEqSettings => ({ isEnabled, gainDb, bands: bands.map(fromEqualizerBand) })

/** In the database the fields stand apart from the id. */
const withId = <Data extends object>(data: z.ZodType<Data, JsonObject>) =>
  z.codec(z.object({ id: z.string(), data }), z.custom<{ readonly id: string } & Readonly<Data>>(), {
    decode: ({ id, data }) => ({ id, ...(data as Data) }),
    encode: ({ id, ...data }) => ({ id, data: data as never }),
  })

/** Who makes headphones. */
export const Vendor = withId(
  snakeKeyed(
    z.object({
      name: z.string(),
      officialName: orNone(z.string()),
      blurb: orNone(z.string()),
      logo: orNone(z.string()),
    }),
  ),
)
export type Vendor = z.infer<typeof Vendor>

export const ProductSubType = renamed({
  overTheEar: 'over_the_ear',
  onEar: 'on_ear',
  inEar: 'in_ear',
  earbuds: 'earbuds',
})
export type ProductSubType = z.infer<typeof ProductSubType>

/** A pair of headphones. */
export const Product = withId(
  keyedAs(
    {
      vendorId: 'vendor_id',
      subType: 'subtype',
      lineArtSvg: 'line_art_svg',
      lineArt96x64Png: 'line_art_96x64_png',
    },
    z.object({
      vendorId: z.string(),
      name: z.string(),
      blurb: orNone(z.string()),
      type: z.literal('headphones'),
      subType: ProductSubType,
      lineArtSvg: orNone(z.string()),
      lineArt96x64Png: orNone(z.string()),
    }),
  ),
)
export type Product = z.infer<typeof Product>

/** Somebody's preset for a pair of headphones. */
export const Equalizer = withId(
  snakeKeyed(
    z.object({
      productId: z.string(),
      author: z.string(),
      details: orNone(z.string()),
      link: orNone(z.string()),
      type: renamed({ parametricEq: 'parametric_eq' }),
      parameters: EqualizerParameters,
    }),
  ),
)
export type Equalizer = z.infer<typeof Equalizer>

const kind = z.object({ type: z.enum(['vendor', 'product', 'eq']) })

export type OpenHeadphonesDbObject =
  | { readonly type: 'vendor'; readonly object: Vendor }
  | { readonly type: 'product'; readonly object: Product }
  | { readonly type: 'eq'; readonly object: Equalizer }

/** Reads one line of the database, which tells what it holds. */
export function openHeadphonesDbObjectFromJson(line: unknown): OpenHeadphonesDbObject {
  const { type } = kind.parse(line)
  if (type === 'vendor') return { type, object: Vendor.parse(line) }
  if (type === 'product') return { type, object: Product.parse(line) }
  return { type, object: Equalizer.parse(line) }
}
