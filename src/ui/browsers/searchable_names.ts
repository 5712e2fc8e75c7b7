import type { TextFilter } from '#common/text_filter.ts'
import { threadFunction } from '#platform/threads/codec.ts'

interface JoinedNames {
  /** One a line. */
  readonly ids: string
  /** The names of all items, each in a line of its own. */
  readonly text: string
  /** Where those of each item begin, and at last where they end. */
  readonly starts: Uint32Array
}

/** From JSON with a list of names for each id. In any thread: of a large library it takes a tenth of a second and more. */
export const joinNames = threadFunction(import.meta.url, 'joinNames', (json: Uint8Array): JoinedNames => {
  const all = Object.entries<unknown>(JSON.parse(new TextDecoder().decode(json)))
  const starts = new Uint32Array(all.length + 1)
  const lines: string[] = []
  let end = 0
  for (const [index, [, names]] of all.entries()) {
    for (const name of Array.isArray(names) ? names : []) {
      const line = `${String(name).replaceAll('\n', ' ')}\n`
      lines.push(line)
      end += line.length
    }
    starts[index + 1] = end
  }
  return { ids: all.map(([id]) => id).join('\n'), text: lines.join(''), starts }
})

/**
 * The names of many items as one text, in which a filter finds them ten times as fast as one by one. They are decomposed and
 * in lower case.
 */
export class SearchableNames {
  readonly #places = new Map<string, number>()
  readonly #text: string
  readonly #starts: Uint32Array
  /** The list that was last looked through, mostly the same from letter to letter, and where its items are. */
  #list: { readonly ids: readonly string[]; readonly places: Uint32Array } | undefined

  constructor({ ids, text, starts }: JoinedNames) {
    for (const [place, id] of ids.split('\n').entries()) this.#places.set(id, place)
    this.#text = text
    this.#starts = starts
  }

  /** Those of `ids` that the filter finds, in their order. */
  find(ids: readonly string[], { pattern }: TextFilter): readonly string[] {
    if (!pattern) return ids
    const isFound = this.#search(new RegExp(pattern.source, `g${pattern.flags}`))
    const places = this.#placesOf(ids)
    return ids.filter((_, index) => isFound[places[index]!])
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
    const isFound = new Uint8Array(this.#starts.length)
    let place = 0
    for (let match = pattern.exec(this.#text); match; match = pattern.exec(this.#text)) {
      if (match[0].includes('\n')) {
        // From one name into the next.
        pattern.lastIndex = match.index + String.fromCodePoint(this.#text.codePointAt(match.index)!).length
        continue
      }
      while (this.#starts[place + 1]! <= match.index) place++
      isFound[place] = 1
      pattern.lastIndex = this.#starts[++place]!
    }
    return isFound
  }
}
