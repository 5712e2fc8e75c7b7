import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { type LibraryKind, type LibraryThings, libraryKinds } from './library_kinds.ts'

/** So many are looked for at once, since the server may have to be asked for each. */
const atOnce = 24

/** Things by their ids, in that order; those that there aren't are left out. */
export async function findThings<Kind extends LibraryKind>(
  core: ObjectCore,
  kind: Kind,
  ids: readonly string[],
): Promise<LibraryThings[Kind][]> {
  const things: LibraryThings[Kind][] = []
  for (let start = 0; start < ids.length; start += atOnce) {
    const wanted = ids.slice(start, start + atOnce)
    const found = await Promise.all(wanted.map(id => libraryKinds[kind].find(core, id)))
    things.push(...found.filter(thing => thing !== undefined))
  }
  return things
}
