import { currentLanguageTag } from '#src/l10n/message_lookup.ts'
import type { S } from '#src/l10n/s.ts'
import { directionOf, setApart } from '#src/l10n/set_apart.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { GeneralDisplayFormatters } from './general_display_formatters.ts'

type Described = Omit<Mix, 'mixId'>

const artistOf = (mix: Described) =>
  mix.descriptionType === 'ArtistMix' ? mix.artistMixDescription : undefined
const genreOf = (mix: Described) => (mix.descriptionType === 'GenreMix' ? mix.genreMixDescription : undefined)

export const mixTitle = (mix: Described): string | undefined =>
  artistOf(mix)?.artistName ?? genreOf(mix)?.genreName

/** The artists that a mix is built around, for a list in which no name turns the others. */
export function mixTouchstones(mix: Described): readonly string[] {
  const names = (artistOf(mix) ?? genreOf(mix))?.touchstones ?? []
  return names.map(name => setApart(name, directionOf(currentLanguageTag())))
}

/** "Featuring A, B and C"; empty when a mix isn't built around artists. */
export function mixFeaturing(mix: Described, s: S): string {
  const { delimitedStringList } = GeneralDisplayFormatters
  const names = mixTouchstones(mix)
  if (names.length === 0) return ''
  if (names.length > 3) return s.featuringName(s.xAndMore(delimitedStringList(names.slice(0, 3))))
  const last = names.at(-1)!
  return s.featuringName(names.length === 1 ? last : s.xAndY(delimitedStringList(names.slice(0, -1)), last))
}

export function mixImageUri(mix: Described, { preferAvatar = false } = {}): string | undefined {
  if (mix.descriptionType !== 'ArtistMix') return mix.genreMixDescription?.imageUris[0]
  const description = mix.artistMixDescription
  return preferAvatar ? description?.avatarUri : description?.photoUri
}
