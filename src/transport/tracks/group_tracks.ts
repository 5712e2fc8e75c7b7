import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import type { PlayActionAgent } from '#src/records/play_action_agent.ts'
import { TransportItem } from './transport_item.ts'
import { TransportTrack } from './transport_track.ts'

/** From what tracks are played, and who wants it. */
export interface PlaySource {
  readonly profileId: string
  readonly sourceId: string | undefined
  readonly sourceObjectType: string
  readonly agent: PlayActionAgent
}

/**
 * Consecutive tracks of one performance make one entry, every other track one of its own. A track that is repeated is
 * never twice in an entry.
 */
export function groupTracksIntoItems(
  tracks: readonly TrackWithSourcePlaylistItemId[],
  source: PlaySource,
): TransportItem[] {
  const items: TransportItem[] = []
  let performance: string | undefined
  for (const { track, sourcePlaylistItemId } of tracks) {
    const { performanceId } = track.state
    const last = items.at(-1)
    const joins =
      last &&
      performanceId !== undefined &&
      performanceId === performance &&
      !last.tracks.some(({ trackId }) => trackId === track.id)
    const item = joins ? last : new TransportItem()
    if (!joins) items.push(item)
    item.append(new TransportTrack({ ...source, track, sourcePlaylistItemId }))
    performance = performanceId
  }
  return items
}
