/*
 * Turns library things into the flat summaries the car shows: references are looked up in one
 * call, and each thing found is mapped through the functions that `libraryKinds` holds for its
 * kind.
 */
import type { Core } from '#src/core/core.ts'
import { type FoundThing, findThings, type ThingRef } from '#src/library/kinds/find_things.ts'
import { type LibraryKind, libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { MediaSummary } from '../domain.ts'

/** What the car can show; stations aren't among it. */
export type ShownKind = Exclude<LibraryKind, 'station'>

export function summaryOf<Kind extends ShownKind>({ kind, thing }: FoundThing<Kind>): MediaSummary {
  // A kind may lack `subtitle` but not the other three; its summaries then carry an undefined
  // subtitle.
  const { id, title, subtitle, imageUri } = libraryKinds[kind]
  return {
    id: id(thing),
    kind,
    title: title(thing),
    subtitle: subtitle?.(thing),
    artworkUri: imageUri(thing),
  }
}

/** Of those things that there are. */
export async function findSummaries(
  core: Core,
  refs: readonly ThingRef<ShownKind>[],
): Promise<MediaSummary[]> {
  return (await findThings(core, refs)).map(summaryOf)
}
