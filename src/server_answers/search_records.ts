/*
 * Describes the server's answers to a search, to a voice search and to a search while typing, as
 * zod schemas, each with a type of the same name derived from it. A schema for one kind of object
 * has two lists: the general one is required, while the library's reads as empty when it is null
 * or absent. The mixed results are cut from the shared fields of `namedThing` instead, so a field
 * added there shows up in them too unless it is omitted here.
 */
import * as z from 'zod'
import { listOf, orNone, wholeNumber } from '#common/json_records.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import { namedThing } from './named_thing.ts'

// What a search finds; what of it is in the library comes in lists of its own.

export const AlbumsSearchResults = z.object({ albums: z.array(AlbumId), libraryAlbums: listOf(AlbumId) })
export type AlbumsSearchResults = z.infer<typeof AlbumsSearchResults>

/** Also of composers. */
export const ArtistsSearchResults = z.object({ artists: z.array(ArtistId), libraryArtists: listOf(ArtistId) })
export type ArtistsSearchResults = z.infer<typeof ArtistsSearchResults>

export const TracksSearchResults = z.object({ tracks: z.array(TrackId), libraryTracks: listOf(TrackId) })
export type TracksSearchResults = z.infer<typeof TracksSearchResults>

export const CompositionsSearchResults = z.object({
  compositions: z.array(CompositionId),
  libraryCompositions: listOf(CompositionId),
})
export type CompositionsSearchResults = z.infer<typeof CompositionsSearchResults>

/**
 * Each field may be missing: `{ track: { trackId: 't' }, album: null }` is read as the track
 * alone. A field that has a value must still be a proper reference, so `album: 'x'` makes the
 * whole answer fail. Composers are read as artists, as in the lists.
 */
export const TopResult = z.object({
  album: orNone(AlbumId),
  artist: orNone(ArtistId),
  composer: orNone(ArtistId),
  track: orNone(TrackId),
  composition: orNone(CompositionId),
  libraryAlbum: orNone(AlbumId),
  libraryArtist: orNone(ArtistId),
  libraryComposer: orNone(ArtistId),
  libraryTrack: orNone(TrackId),
  libraryComposition: orNone(CompositionId),
})
export type TopResult = z.infer<typeof TopResult>

/** A song that was played at concerts. */
export const LiveShowSong = z.object({ title: z.string() })
export type LiveShowSong = z.infer<typeof LiveShowSong>

/**
 * The list is required here: an answer without `showSongs` is refused and not taken for an empty
 * result.
 */
export const LiveShowSongs = z.object({ showSongs: z.array(LiveShowSong) })
export type LiveShowSongs = z.infer<typeof LiveShowSongs>

/**
 * The `id` is a whole number, unlike the text IDs of albums and artists.
 */
export const LiveShowVenue = z.object({ id: wholeNumber, name: z.string() })
export type LiveShowVenue = z.infer<typeof LiveShowVenue>

export const LiveShowVenues = z.object({ showVenues: z.array(LiveShowVenue) })
export type LiveShowVenues = z.infer<typeof LiveShowVenues>

/** The results page shows both as one section. */
export type LiveShowSearchResultsData = LiveShowSongs & LiveShowVenues

/** What the assistant can't play isn't read. */
export const VoiceSearchResult = z.object(namedThing).omit({ tag: true, station: true })
export type VoiceSearchResult = z.infer<typeof VoiceSearchResult>

/**
 * An item that held a tag alone stays in the list as `{}`, because `omit` makes zod drop the key
 * and not the item. Readers must expect such empty items.
 */
export const VoiceSearchResponse = z.object({ items: z.array(VoiceSearchResult) })
export type VoiceSearchResponse = z.infer<typeof VoiceSearchResponse>

/** What is found while somebody types. */
export const InstantSearchResult = z.object(namedThing).omit({ station: true })
export type InstantSearchResult = z.infer<typeof InstantSearchResult>

/**
 * Tags are kept here, unlike in the voice results; just the station is dropped from an item.
 */
export const InstantSearchResults = z.object({ items: z.array(InstantSearchResult) })
export type InstantSearchResults = z.infer<typeof InstantSearchResults>
