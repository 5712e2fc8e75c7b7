/*
 * Counts what a screen costs and cuts it when it exceeds the car's limits on items, sections or
 * covers. Sections are taken in order, each getting the room that those before it left, so what
 * matters most must come first. A screen that fits is returned unchanged.
 */
import type { ScreenData, SectionData } from '#platform/car/carplay_api.ts'
import type { CarPlayLimits } from '../limits.ts'

/**
 * An empty string still counts as a header; only a missing one is free.
 */
const hasHeaderLine = ({ header, seeMoreAction }: SectionData): boolean =>
  header !== undefined || (seeMoreAction !== undefined && seeMoreAction.kind !== 'none')

/** A strip of covers counts as one item, however long it is. */
const costOf = (section: SectionData): number =>
  section.rows.length + (section.imageRow ? 1 : 0) + (hasHeaderLine(section) ? 1 : 0)

/** How many items the car counts. */
export const costOfAll = (sections: readonly SectionData[]): number =>
  sections.reduce((sum, section) => sum + costOf(section), 0)

/** What of a section has room; none when that says nothing. */
function fitting(section: SectionData, room: number, gridImages: number): SectionData | undefined {
  const { header, seeMoreAction, imageRow } = section
  const left = room - (hasHeaderLine(section) ? 1 : 0)
  // The header is paid first, then the strip, then the rows. With room for 4, a section with
  // header, strip and 5 rows keeps the header, the strip and 2 rows.
  const hasStrip = imageRow !== undefined && left > 0
  const rows = section.rows.slice(0, Math.max(left - (hasStrip ? 1 : 0), 0))
  // A header alone is worth keeping if it leads to the full list. It still needs room for itself,
  // so what is returned doesn't cost more than the room given.
  const opensMore = left >= 0 && header !== undefined && seeMoreAction?.kind === 'pushScreen'
  if (!hasStrip && rows.length === 0 && !opensMore) return undefined
  return {
    ...section,
    rows,
    imageRow: hasStrip ? { ...imageRow, covers: imageRow.covers.slice(0, gridImages) } : undefined,
  }
}

/** Cuts a screen to what the car can show, from its end. */
export function enforceScreenBudget(
  screen: ScreenData,
  limits: CarPlayLimits,
  warn: (text: string) => void,
): ScreenData {
  const { screenId, sections } = screen
  const { items, gridImages } = limits
  const cost = costOfAll(sections)
  // Checked separately, because a strip costs one item whatever its length.
  const isStripTooLong = sections.some(({ imageRow }) => imageRow && imageRow.covers.length > gridImages)
  if (cost <= items && sections.length <= limits.sections && !isStripTooLong) return screen

  const kept: SectionData[] = []
  let room = items
  let coversCut = 0
  for (const section of sections) {
    const part = kept.length < limits.sections ? fitting(section, room, gridImages) : undefined
    // Goes on instead of stopping: with room for 1, a header with rows may not fit while a single
    // row without header after it does.
    if (!part) continue
    kept.push(part)
    // Subtracts what was kept, not what the section had. With 12 items and two sections of header
    // and 6 rows, the first takes 7, and the second gets its header and 4 rows.
    room -= costOf(part)
    // Counts the covers cut from strips that stay. A strip dropped whole shows up among the items
    // instead.
    if (part.imageRow) coversCut += section.imageRow!.covers.length - part.imageRow.covers.length
  }
  warn(
    `screen ${screenId} exceeded the CarPlay budget: ${cost} items in ${sections.length} sections → ` +
      `dropped ${cost - costOfAll(kept)} item(s), ${sections.length - kept.length} section(s) ` +
      `and ${coversCut} cover(s) (caps: ${items} items, ${limits.sections} sections, ${gridImages} covers per strip)`,
  )
  return { ...screen, sections: kept }
}
