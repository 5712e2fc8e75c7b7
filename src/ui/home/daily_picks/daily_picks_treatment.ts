/*
 * Decides which boxes can be drawn, how each looks and which albums its page lists. Boxes are
 * filtered first; the seed and the treatments are then worked out from that filtered list, so that
 * indexes match. It holds no state between calls, so equal input gives equal looks as long as
 * shuffledBySeed does.
 */
import { createHash } from 'node:crypto'
import { Logger } from '#src/logging/logger.ts'
import type { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { shuffledBySeed } from '#src/ui/browsers/shuffled_by_seed.ts'

/** What a card looks like. */
export type DailyPickTreatment = 'cluster' | 'mosaic' | 'cascade' | 'newRelease'

const logger = Logger.named('DailyPicksTreatment')
const fewestCovers = 3

export const isNewRelease = ({ reason }: DailyPicksBox): boolean => reason === 'new_release'

/**
 * Only a missing displayAlbums falls back to albums; an empty one stays empty and counts as 0
 * covers.
 */
export const displayedAlbums = ({ displayAlbums, albums }: DailyPicksBox): DailyPicksBox['albums'] =>
  displayAlbums ?? albums

/**
 * A new release needs one entry in albums, whatever displayAlbums holds; any other box needs three
 * displayed albums.
 */
function isRenderable(box: DailyPicksBox): boolean {
  if (isNewRelease(box)) {
    if (box.albums.length === 0) logger.fine('drop new-release box: no album')
    return box.albums.length > 0
  }
  const { length } = displayedAlbums(box)
  if (length < fewestCovers) {
    const found = `only ${length} displayable album(s), needs ${fewestCovers}`
    logger.fine(`drop collage box: ${found}, reason=${box.reason}`)
  }
  return length >= fewestCovers
}

export const renderableDailyPicksBoxes = (boxes: readonly DailyPicksBox[]): DailyPicksBox[] =>
  boxes.filter(isRenderable)

/** The same picks look the same all day. */
export function dailyPicksTreatmentSeed(
  boxes: readonly DailyPicksBox[],
  generatedForDate: string | undefined,
): number {
  // Only the first album's id counts, so a change further down the list keeps the seed if the
  // length stays the same.
  const facts = boxes.map(({ reason, albums }) => [reason, albums.length, albums[0]?.albumId])
  const hash = createHash('sha256').update(JSON.stringify([generatedForDate, facts]))
  // The mask clears the top bit, so the seed is never negative.
  return hash.digest().readUInt32BE() & 0x7fffffff
}

/** Any three collages after one another look different, whatever new releases are between them. */
export function assignDailyPickTreatments(
  boxes: readonly DailyPicksBox[],
  seed: number,
): DailyPickTreatment[] {
  let bag: DailyPickTreatment[] = []
  return boxes.map((box, index) => {
    if (isNewRelease(box)) return 'newRelease'
    // Refilled only when empty, and new releases draw nothing from it. For collage, release,
    // collage, collage, collage it is filled at index 0 and again at index 4.
    if (bag.length === 0) bag = shuffledBySeed(['cluster', 'mosaic', 'cascade'], seed + index)
    return bag.pop()!
  })
}

// — Names —

/** Leaves of "[[target|text]]" the text. */
export const stripEntityLinks = (text: string): string =>
  text.replace(/\[\[[^\]|]*\|([^\]]*)\]\]/g, (_, shown: string) => shown)

export function displayableArtistNames(names: readonly string[]): string[] {
  // Links and spaces go before the Set is built, so '[[a|Ash]]' and 'Ash ' become one 'Ash', at
  // the place of the first.
  const shown = names.map(name => stripEntityLinks(name).trim())
  return [...new Set(shown)].filter(name => name && name !== 'Various Artists')
}

// — The page of one box —

export const resolveDailyPicksHeroIndex = (
  boxes: readonly DailyPicksBox[],
  selected: DailyPicksBox | undefined,
): number => Math.max(0, selected ? boxes.indexOf(selected) : 0)

/** All albums of the selected box, also those that its card has no room for. */
export const dailyPicksDetailAlbumIds = (
  boxes: readonly DailyPicksBox[],
  selected: DailyPicksBox | undefined,
): string[] => boxes[resolveDailyPicksHeroIndex(boxes, selected)]?.albums.map(({ albumId }) => albumId) ?? []
