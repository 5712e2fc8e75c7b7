import type { S } from '#src/l10n/s.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'

const named = ['album', 'track', 'artist', 'composition', 'tag', 'genre', 'station', 'playlist'] as const

/** What an object of this type is called: "Album". Folders and mixes have no word. */
export function localStringFromModelObjectType(
  s: Pick<S, (typeof named)[number]>,
  type: ModelObjectType,
): string {
  const word = named.find(name => name === type)
  if (!word) throw new RangeError(`ModelObjectType.${type} has no localized string`)
  return s[word]
}
