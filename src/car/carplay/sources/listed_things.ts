import type { Core } from '#src/core/core.ts'
import { type LibraryThings, libraryKinds } from '#src/library/kinds/library_kinds.ts'

type ListedKind = 'genre' | 'mix' | 'tarnPlaylist'

/**
 * What the car was shown of things that the library doesn't keep. The car asks for their pages and pictures by their ids, but
 * only the lists say what they are called and look like.
 */
export class ListedThings {
  readonly #core: Core
  readonly #things = new Map<string, LibraryThings[ListedKind]>()

  constructor(core: Core) {
    this.#core = core
  }

  note<Kind extends ListedKind>(kind: Kind, things: readonly LibraryThings[Kind][]): void {
    const { id } = libraryKinds[kind]
    for (const thing of things) this.#things.set(`${kind} ${id(thing)}`, thing)
  }

  /** One that no list has had is known by its id alone. */
  async find<Kind extends ListedKind>(kind: Kind, id: string): Promise<LibraryThings[Kind]> {
    const thing = this.#things.get(`${kind} ${id}`) ?? (await libraryKinds[kind].find(this.#core, id))
    return thing as LibraryThings[Kind]
  }
}
