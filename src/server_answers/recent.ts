import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'
import { Genre } from '#src/records/genre_records.ts'
import { Station } from '#src/records/live_radio.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import { PlaylistJson } from './playlist_json.ts'
import { TagJson } from './tag_json.ts'

/** Something that was played, searched for or added. It has a text or one object; a track may come with its album. */
export const Recent = z.object({
  recentId: z.string(),
  /** ISO 8601. */
  time: z.string(),
  /** "play", "radio", "search", "long_nav" or "add_to_library". */
  type: z.string(),
  /** None: it belongs to every profile. */
  profileId: orNone(z.string()),
  count: wholeNumber,
  album: orNone(AlbumId),
  artist: orNone(ArtistId),
  track: orNone(TrackId),
  composition: orNone(CompositionId),
  genre: orNone(Genre),
  /** What was searched for. */
  text: orNone(z.string()),
  station: orNone(Station),
  tag: orNone(TagJson),
  playlist: orNone(PlaylistJson),
})
export type Recent = z.infer<typeof Recent>
