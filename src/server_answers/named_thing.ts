import type * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { Genre } from '#src/records/genre_records.ts'
import { Station } from '#src/records/live_radio.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import { PlaylistJson } from './playlist_json.ts'
import { TagJson } from './tag_json.ts'

/** How the server names one thing in a list of anything: under the word for its kind. */
export const namedThing = {
  album: orNone(AlbumId),
  artist: orNone(ArtistId),
  track: orNone(TrackId),
  composition: orNone(CompositionId),
  genre: orNone(Genre),
  station: orNone(Station),
  tag: orNone(TagJson),
  playlist: orNone(PlaylistJson),
} satisfies { readonly [Type in ListedObjectType]: z.ZodType }
