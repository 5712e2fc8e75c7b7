import { jsonObject } from '#common/json_records.ts'
import { indexMarksOf } from '#src/server_answers/library_page_fragments.ts'

const listOf = (json: unknown): readonly string[] => (Array.isArray(json) ? json : [])

/** All items of a browser in one order, as the server sends it. What has nothing to sort by comes last in any direction. */
export class SortedList {
  readonly ids: readonly string[]
  readonly #primaryLength: number
  /** What names the places, a letter or a year, by where it begins. */
  readonly #names = new Map<number, string>()

  constructor(json: unknown, { isAscending = true } = {}) {
    const list = jsonObject.safeParse(json).data ?? {}
    const primary = listOf(list['primarySort'])
    this.#primaryLength = primary.length
    this.ids = [...(isAscending ? primary : primary.toReversed()), ...listOf(list['fallbackSort'])]
    const marks = indexMarksOf(list, isAscending ? 'ascendingIndex' : 'descendingIndex')
    for (const [offset, text] of marks) if (text !== undefined) this.#names.set(offset, text)
  }

  /**
   * What names the item's place; empty where nothing does. It is looked for, since only a few are ever shown. `index` is its
   * place among those that are left by filters: here it can't come earlier.
   */
  indexStringOf(id: string, index = 0): string {
    const place = this.ids.indexOf(id, index)
    const beyond = place - this.#primaryLength
    // The others go on where the last name of the sorted ones began.
    const offset = beyond < 0 ? place : Math.max(0, this.#lastNamed(this.#primaryLength - 1)) + beyond
    return this.#names.get(this.#lastNamed(offset)) ?? ''
  }

  #lastNamed(offset: number): number {
    return Math.max(-1, ...[...this.#names.keys()].filter(start => start <= offset))
  }
}
