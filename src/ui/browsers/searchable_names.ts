import { setImmediate as nextTurn } from 'node:timers/promises'
import { deserialize, serialize } from 'node:v8'
import type { TextFilter } from '#common/text_filter.ts'
import { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { longBodyOf } from '#src/database/stored_page.ts'
import type { BodyApart } from '#src/records/response_fragment.ts'

/** Items whose names are read in one go, which takes a few milliseconds. */
const mostTogether = 2000

interface JoinedNames {
  readonly ids: readonly string[]
  /** The names of all these items, each in a line of its own. */
  readonly text: string
  /** Where those of each item begin, and at last where they end. */
  readonly starts: readonly number[]
}

function join(items: readonly [id: string, names: unknown][]): JoinedNames {
  const starts = [0]
  const lines: string[] = []
  let end = 0
  for (const [, names] of items) {
    for (const name of Array.isArray(names) ? names : []) {
      const line = `${String(name).replaceAll('\n', ' ')}\n`
      lines.push(line)
      end += line.length
    }
    starts.push(end)
  }
  return { ids: items.map(([id]) => id), text: lines.join(''), starts }
}

/** Another thread gets it without a copy, which would hold that up. */
function shared(names: JoinedNames): SharedArrayBuffer {
  const bytes = serialize(names)
  const memory = new SharedArrayBuffer(bytes.length)
  new Uint8Array(memory).set(bytes)
  return memory
}

/** From JSON with a list of names for each id. In any thread: of a large library it takes a tenth of a second and more. */
export const joinNames = threadFunction(
  import.meta.url,
  'joinNames',
  (json: Uint8Array): SharedArrayBuffer[] => {
    const all = Object.entries<unknown>(JSON.parse(new TextDecoder().decode(json)))
    const count = Math.ceil(all.length / mostTogether)
    return Array.from({ length: count }, (_, index) =>
      shared(join(all.slice(index * mostTogether, (index + 1) * mostTogether))),
    )
  },
)

/** The same where that JSON is a part of a page that the store in this directory has. */
export const joinStoredNames = threadFunction(
  import.meta.url,
  'joinStoredNames',
  (apart: BodyApart, directory: string): SharedArrayBuffer[] | undefined => {
    const store = Store.attach(directory, getStoreModel())
    try {
      const json = longBodyOf(apart, store)
      return json && joinNames.run(json)
    } finally {
      store.close()
    }
  },
)

/**
 * The names of many items in a few texts, in which a filter finds them ten times as fast as one by one. They are decomposed
 * and in lower case.
 */
export class SearchableNames {
  readonly #unread: SharedArrayBuffer[]
  readonly #read: JoinedNames[] = []
  readonly #places = new Map<string, number>()
  /** The list that was last looked through, mostly the same from letter to letter, and where its items are. */
  #list: { readonly ids: readonly string[]; readonly places: Uint32Array } | undefined

  constructor(joined: readonly SharedArrayBuffer[]) {
    this.#unread = joined.toReversed()
  }

  /** Reads them little by little, so that the first search needn't. */
  async prepare(): Promise<void> {
    while (this.#readMore()) await nextTurn()
  }

  /** Those of `ids` that the filter finds, in their order. */
  find(ids: readonly string[], { pattern }: TextFilter): readonly string[] {
    if (!pattern) return ids
    while (this.#readMore());
    const isFound = this.#search(new RegExp(pattern.source, `g${pattern.flags}`))
    const places = this.#placesOf(ids)
    return ids.filter((_, index) => isFound[places[index]!])
  }

  /** False when there is no more. */
  #readMore(): boolean {
    const next = this.#unread.pop()
    if (!next) return false
    const names: JoinedNames = deserialize(new Uint8Array(next))
    for (const id of names.ids) this.#places.set(id, this.#places.size)
    this.#read.push(names)
    return true
  }

  #placesOf(ids: readonly string[]): Uint32Array {
    // Nothing is ever found behind the last one.
    const unknown = this.#places.size
    if (this.#list?.ids !== ids)
      this.#list = { ids, places: Uint32Array.from(ids, id => this.#places.get(id) ?? unknown) }
    return this.#list.places
  }

  /** By place. */
  #search(pattern: RegExp): Uint8Array {
    const isFound = new Uint8Array(this.#places.size + 1)
    let first = 0
    for (const { ids, text, starts } of this.#read) {
      let index = 0
      for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
        if (match[0].includes('\n')) {
          // From one name into the next.
          pattern.lastIndex = match.index + String.fromCodePoint(text.codePointAt(match.index)!).length
          continue
        }
        while (starts[index + 1]! <= match.index) index++
        isFound[first + index] = 1
        pattern.lastIndex = starts[++index]!
      }
      first += ids.length
    }
    return isFound
  }
}
