import { TextFilter } from '#common/text_filter.ts'
import { venueLocation } from '#src/library/display/album_texts.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'

/** By what a search finds things in a list of their kind. */
export const searchedTexts = {
  album: ({ state }: Album) => [state.title, state.albumArtist],
  artist: ({ state }: Artist) => [state.name],
  composition: ({ state }: Composition) => [state.title, ...state.composers.map(({ name }) => name)],
  playlist: ({ name, data }: Playlist) => [name, data.curatedBy ?? ''],
  genre: ({ name, localizedName }: Genre) => [localizedName ?? name],
  show: ({ state }: Album) => [
    state.title,
    state.albumArtist,
    state.showData?.venue?.name ?? '',
    venueLocation(state) ?? '',
  ],
  station: ({ name, location = '', frequency, band }: Station) => [
    name,
    frequency && band ? `${location}, ${frequency} ${band}` : location,
  ],
  tag: ({ name }: Tag) => [name],
  track: ({ state }: Track) => {
    const { title, album } = state
    return [title, album.title, album.albumArtist, ...artistSummary(state).map(({ name }) => name)]
  },
}

/** Those that a search finds by any of their texts, in their order. */
export function searched<T>(
  objects: readonly T[],
  searchText: string,
  textsOf: (object: T) => readonly string[],
): readonly T[] {
  const filter = new TextFilter(searchText)
  if (!filter.pattern) return objects
  return objects.filter(object => textsOf(object).some(text => filter.matches(text)))
}
