/*
 * Describes sections that hold nothing but one list, or for `MixData` one object, each under a key
 * named after its content. Pages share these schemas, so a change to one affects each section that
 * is read with it. The variants with extras are separate schemas, and which of the two fits
 * depends on what the server sends for a section.
 */
import * as z from 'zod'
import { listOf } from '#common/json_records.ts'
import { AlbumWithExtras } from '#src/records/album_records.ts'
import { ArtistWithExtras } from '#src/records/artist_records.ts'
import { Genre } from '#src/records/genre_records.ts'
import { Mix, MixItem } from '#src/records/mix_records.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import { TrackListingRow } from '#src/records/track_records.ts'
import { PlaylistJson } from '../playlist_json.ts'
import { TagJson } from '../tag_json.ts'

// Sections that many pages have: one list of objects.

export const AlbumsData = z.object({ albums: z.array(AlbumId) })
/**
 * The list is required, and one bad entry refuses all of it: `{}` fails, and so does a list in
 * which a single `albumId` is null.
 */
export type AlbumsData = z.infer<typeof AlbumsData>

/**
 * Sections that look alike may differ in this: on the album page `recommended_new_releases` comes
 * with extras, `recommended_for_you` with IDs alone.
 */
export const AlbumsWithExtrasData = z.object({ albums: z.array(AlbumWithExtras) })
export type AlbumsWithExtrasData = z.infer<typeof AlbumsWithExtrasData>

export const ArtistsData = z.object({ artists: z.array(ArtistId) })
export type ArtistsData = z.infer<typeof ArtistsData>

export const ArtistsWithExtrasData = z.object({ artists: z.array(ArtistWithExtras) })
export type ArtistsWithExtrasData = z.infer<typeof ArtistsWithExtrasData>

export const TracksData = z.object({ tracks: z.array(TrackId) })
export type TracksData = z.infer<typeof TracksData>

export const TrackListingRowData = z.object({ tracks: z.array(TrackListingRow) })
export type TrackListingRowData = z.infer<typeof TrackListingRowData>

export const CompositionsData = z.object({ compositions: z.array(CompositionId) })
export type CompositionsData = z.infer<typeof CompositionsData>

/**
 * Serves the playlists of streaming services, of search results and, under another name, the
 * editorial ones of the home page.
 */
export const PlaylistsData = z.object({ playlists: z.array(PlaylistJson) })
export type PlaylistsData = z.infer<typeof PlaylistsData>

export const MixesData = z.object({ mixes: z.array(Mix) })
export type MixesData = z.infer<typeof MixesData>

export const MixData = z.object({ mix: Mix })
export type MixData = z.infer<typeof MixData>

export const MixItemsData = z.object({ items: z.array(MixItem) })
export type MixItemsData = z.infer<typeof MixItemsData>

/**
 * Read by `Genre` itself and not by `GivenGenre`, so no step here turns a bare name into an
 * object.
 */
export const GenresData = z.object({ genres: z.array(Genre) })
export type GenresData = z.infer<typeof GenresData>

export const TagsData = z.object({ tags: z.array(TagJson) })
export type TagsData = z.infer<typeof TagsData>

/** A show is an album. */
export const ShowsData = z.object({ shows: listOf(AlbumId) })
/**
 * The one list here that may be null or absent, and is then empty: `{ shows: null }` reads as `{
 * shows: [] }`.
 */
export type ShowsData = z.infer<typeof ShowsData>
