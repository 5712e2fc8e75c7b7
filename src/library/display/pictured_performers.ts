import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TrackMetadata } from '#src/records/metadata.ts'

const performing = ['MainPerformer', 'Ensemble', 'Conductor']
const most = 3

/** Who plays a composer's music on these tracks, as far as there are photos: one of each track, and nobody twice. */
export function picturedPerformers(tracks: readonly Pick<TrackMetadata, 'credits'>[]): ArtistLite[] {
  const picked = new Map<string, ArtistLite>()
  for (const { credits } of tracks) {
    if (picked.size === most) break
    const found = credits.find(
      ({ type, artist }) => performing.includes(type) && artist.photoUri && !picked.has(artist.artistId),
    )
    if (found) picked.set(found.artist.artistId, found.artist)
  }
  return [...picked.values()]
}
