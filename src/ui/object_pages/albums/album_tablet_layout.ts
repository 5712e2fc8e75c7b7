const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

const gap = 40
const leastCover = 248
/** What the texts beside a cover need. */
const leastDetails = 376

/** How large the cover is where it stands above the texts. */
export const albumTabletCoverSize = (screenHeight: number): number =>
  clamp(0.3 * screenHeight, leastCover, 336)

/** … and where it stands beside them; none where there is no room for that. */
export function albumTabletSideBySideCoverSize(width: number, screenHeight: number): number | undefined {
  const room = width - gap - leastDetails
  return room < leastCover ? undefined : clamp(room, leastCover, albumTabletCoverSize(screenHeight))
}

/** Of the table beside an album's review. */
export const albumTabletFactsWidth = (width: number): number =>
  Math.min(368, Math.max(194, width / 3, Math.min(296, 0.43 * width)))
