import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { BrowseChild } from './browse_child.ts'

const maxBytes = 196_608
const bytesOfEmptyRow = 880

/** In a list that nobody has cut into pieces. */
export const maxFlatRows = 100

const bytesOf = ({ mediaId, title, subtitle = '', artworkUri = '' }: BrowseChild): number =>
  bytesOfEmptyRow + 2 * (mediaId.length + title.length + subtitle.length + artworkUri.length)

/** The way to the car may cut the tail of an answer that is too long, so its length is estimated before it is sent. */
export function warnOfLength(rows: readonly BrowseChild[]): void {
  if (rows.reduce((sum, row) => sum + bytesOf(row), 0) <= maxBytes) return
  LoggingCategory.androidAuto
    .child('repository.browse')
    .warning(`an answer of ${rows.length} rows is estimated over the budget; the bridge may cut its tail`)
}
