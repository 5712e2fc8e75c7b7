import { S } from '#src/l10n/s.ts'
import { discOf, discRuns } from '#src/library/album_listing/disc_runs.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { CarPlayAlbumPage } from './car_play_repository.ts'

/** The discs of an album, with their names; none when there is but one. */
export function discsOf({
  tracks,
  discs,
}: CarPlayAlbumPage): readonly { readonly title: string; readonly tracks: readonly Track[] }[] {
  if (!discs || discs.discs.length < 2) return []
  return discRuns(tracks, ({ state }) => state.mediaNumber).map(({ mediaNumber, items }) => ({
    title: discOf(discs, mediaNumber)?.title ?? S.current.discX(mediaNumber),
    tracks: items,
  }))
}
