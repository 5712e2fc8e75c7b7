/*
 * Builds the queue and the links from the playing track to its album and artist. The same link
 * rows serve both a screen of their own and a direct tap, so the two can't lead to different
 * places.
 */
import type { RowData, SectionData } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import type { TransportSnapshot } from '../facades.ts'
import { itemRow, nothing, opening, playing } from './rows.ts'
import { listScreen, type ScreenBuilder } from './screen.ts'

const shownOfQueue = 12

export const queue: ScreenBuilder = async ({ sources }) => {
  const s = S.current
  const { current, upcoming } = await sources.transport.queue(shownOfQueue)
  // Both the jump and the row go by the id of the queue entry, not of the track, so a track queued
  // twice gives two distinct rows and targets.
  const next = upcoming.map(({ transportItemId, track }) =>
    itemRow(track, playing({ behavior: 'queueJump', objectId: transportItemId }), { rowId: transportItemId }),
  )
  const sections: SectionData[] = []
  if (current) {
    // Overrides what the track would bring along: the row has no picture or badge and can't be
    // tapped.
    const looks = { imageKey: undefined, enabled: false, downloadBadge: false }
    sections.push({ header: s.nowPlaying, rows: [itemRow(current, nothing, looks)] })
  }
  if (next.length > 0) sections.push({ header: s.nextUp, rows: next })
  return { title: s.queue, sections, emptySubtitle: sections.length > 0 ? undefined : s.noItemsToDisplay }
}

/** Ways from the playing track to its album and artist. */
function linkRows({ albumLink, artistLink }: TransportSnapshot): readonly RowData[] {
  const s = S.current
  const links = [
    { kind: 'album', title: s.goToAlbum, link: albumLink },
    { kind: 'artist', title: s.goToArtist, link: artistLink },
  ] as const
  return links.flatMap(({ kind, title, link }) => {
    if (!link) return []
    const { id, name } = link
    // Made up just to have the row built like those of other albums and artists. It must be
    // playable, or the row would be disabled.
    const item = { kind, id, title: name, isPlayable: true, isDownloaded: false, isExplicit: false }
    // Only the visible title is replaced; while the screen loads, its title is still the album's
    // or artist's name.
    return { ...itemRow(item), title, subtitle: name }
  })
}

export const nowPlayingLinks: ScreenBuilder = ({ sources }) =>
  listScreen(S.current.nowPlaying, linkRows(sources.transport.current))

/** One of the links, or a screen with both. */
export function albumArtistTap(snapshot: TransportSnapshot) {
  const rows = linkRows(snapshot)
  // With one link the tap goes straight there, with two it opens the choice, and without any there
  // is no action.
  return rows.length > 1 ? opening('nowPlayingLinks', S.current.nowPlaying) : rows[0]?.action
}
