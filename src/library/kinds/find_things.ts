import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { type LibraryKind, type LibraryThings, libraryKinds } from './library_kinds.ts'

/** Names a thing in the library. */
export interface ThingRef<Kind extends LibraryKind = LibraryKind> {
  readonly kind: Kind
  readonly id: string
}

/** A thing, with what it is. */
export type FoundThing<Kind extends LibraryKind = LibraryKind> = {
  readonly [One in Kind]: { readonly kind: One; readonly thing: LibraryThings[One] }
}[Kind]

/** So many are looked for at once, since the server may have to be asked for each. */
const atOnce = 24

/** In the order of their names; those that there aren't are left out. */
export async function findThings<Kind extends LibraryKind>(
  core: ObjectCore,
  refs: readonly ThingRef<Kind>[],
): Promise<FoundThing<Kind>[]> {
  const found: FoundThing<Kind>[] = []
  const find = async ({ kind, id }: ThingRef<Kind>) => {
    const thing = await libraryKinds[kind].find(core, id)
    return thing && ({ kind, thing } as FoundThing<Kind>)
  }
  for (let start = 0; start < refs.length; start += atOnce) {
    const some = await Promise.all(refs.slice(start, start + atOnce).map(find))
    found.push(...some.filter(thing => thing !== undefined))
  }
  return found
}

/** By their ids, each looked for once. */
export async function tracksById(
  core: ObjectCore,
  ids: readonly string[],
): Promise<ReadonlyMap<string, Track>> {
  const found = await findThings(core, refsOf('track', [...new Set(ids)]))
  return new Map(found.map(({ thing }) => [thing.id, thing]))
}

/** Whether one of the tracks will do. In a long list, the first tell. */
export async function hasTrack(
  core: ObjectCore,
  ids: readonly string[],
  willDo: (track: Track) => boolean,
): Promise<boolean> {
  for (let start = 0; start < ids.length; start += atOnce) {
    const found = await findThings(core, refsOf('track', ids.slice(start, start + atOnce)))
    if (found.some(({ thing }) => willDo(thing))) return true
  }
  return false
}

export const refsOf = <Kind extends LibraryKind>(kind: Kind, ids: readonly string[]): ThingRef<Kind>[] =>
  ids.map(id => ({ kind, id }))
