import type { S } from '#src/l10n/s.ts'
import { ListedObjectType, type ModelObjectType } from '#src/records/model_object_type.ts'

/** What an object of this type is called: "Album". Folders and mixes have no word. */
export function localStringFromModelObjectType(s: Pick<S, ListedObjectType>, type: ModelObjectType): string {
  const { data: word } = ListedObjectType.safeParse(type)
  if (!word) throw new RangeError(`ModelObjectType.${type} has no localized string`)
  return s[word]
}
