import type { Mix } from '#src/records/mix_records.ts'
import { GeneralDisplayFormatters } from './general_display_formatters.ts'

type Described = Omit<Mix, 'mixId'>

const artistOf = (mix: Described) =>
  mix.descriptionType === 'ArtistMix' ? mix.artistMixDescription : undefined
const genreOf = (mix: Described) => (mix.descriptionType === 'GenreMix' ? mix.genreMixDescription : undefined)

export const mixTitle = (mix: Described): string | undefined =>
  artistOf(mix)?.artistName ?? genreOf(mix)?.genreName

/** The artists that a mix is built around. */
export const mixTouchstones = (mix: Described): readonly string[] =>
  (artistOf(mix) ?? genreOf(mix))?.touchstones ?? []

/** How the language of the screens puts it. */
export interface FeaturingPhrases {
  /** "Featuring …" */
  readonly featuringText: (names: string) => string
  /** "A, B and C", from "A, B" and "C" */
  readonly joinTwo: (names: string, last: string) => string
  /** "A, B, C and more" */
  readonly andMore: (names: string) => string
}

/** The artists that a mix is built around; empty when there are none. */
export function mixFeaturing(mix: Described, { featuringText, joinTwo, andMore }: FeaturingPhrases): string {
  const { delimitedStringList } = GeneralDisplayFormatters
  const names = mixTouchstones(mix)
  if (names.length === 0) return ''
  if (names.length > 3) return featuringText(andMore(delimitedStringList(names.slice(0, 3))))
  const last = names.at(-1)!
  return featuringText(names.length === 1 ? last : joinTwo(delimitedStringList(names.slice(0, -1)), last))
}

export function mixImageUri(mix: Described, { preferAvatar = false } = {}): string | undefined {
  if (mix.descriptionType !== 'ArtistMix') return mix.genreMixDescription?.imageUris[0]
  const description = mix.artistMixDescription
  return preferAvatar ? description?.avatarUri : description?.photoUri
}
