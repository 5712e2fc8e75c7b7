import * as z from 'zod'
import { reportFailure } from '#common/failures.ts'
import { jsonObject } from '#common/json_records.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'

const IndexMark = z.object({ offset: z.int(), text: z.string().nullish() })

/** What names the places of a sorted list, a letter or a year, by where in the list it begins. */
export type IndexStrings = ReadonlyMap<number, string>

export const BrowserUtility = {
  /** Of a sorted list as the server sends it. */
  itemIndexStringDict(json: unknown, { sortIsAscending = true } = {}): IndexStrings {
    const marks = jsonObject.safeParse(json).data?.[sortIsAscending ? 'ascendingIndex' : 'descendingIndex']
    const strings = new Map<number, string>()
    for (const mark of Array.isArray(marks) ? marks : []) {
      const { offset, text } = IndexMark.safeParse(mark).data ?? {}
      if (offset === undefined) continue
      // A later one for the same place counts, also when it has no text.
      if (typeof text === 'string') strings.set(offset, text)
      else strings.delete(offset)
    }
    return strings
  },

  /**
   * Calls back with each item and what names its place. Gives where the last name began, for a list that goes on under
   * it: there this is the starting offset.
   */
  forEachBrowserItemWithItemIndexString<T>(
    items: readonly T[],
    strings: IndexStrings,
    callback: (index: number, item: T, indexString: string) => void,
    { startingIndexStringOffset = 0 }: { startingIndexStringOffset?: number | undefined } = {},
  ): number | undefined {
    let current: number | undefined
    let name = ''
    items.forEach((item, index) => {
      const text = strings.get(startingIndexStringOffset + index)
      if (text !== undefined) {
        current = startingIndexStringOffset + index
        name = text
      }
      callback(index, item, name)
    })
    return current
  },

  /** The data of the part of this name, of a page that keeps its parts as they came. */
  getJsonOfFragmentWithKey(
    key: string,
    fragments: readonly PageSection[],
  ): z.infer<typeof jsonObject> | undefined {
    const part = fragments.find(fragment => fragment.key === key)?.payload as ResponseFragment | undefined
    try {
      return jsonObject.safeParse(part?.jsonData).data
    } catch (error) {
      reportFailure(error, `reading ${key}`)
      return undefined
    }
  },
}

interface PageSection {
  readonly key: string
  readonly payload: unknown
}
