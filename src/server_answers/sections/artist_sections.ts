/*
 * Describes the sections of the artist page, from the artist's facts and library albums to related
 * artists. The facts take the same way as an album's, through `withLocalizedGenres` and
 * `GivenGenre`, and get defaults for what the server leaves out. Relationships arrive as one mixed
 * list, from which `artistsByRelationship` picks those of one sort by the server's name for it.
 */
import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { AlbumWithExtras } from '#src/records/album_records.ts'
import { ArtistRelationship, ArtistWithExtras } from '#src/records/artist_records.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import { TagJson } from '../tag_json.ts'
import { GivenGenre, withLocalizedGenres } from './album_sections.ts'

/**
 * One schema for the flags below, so that their readers needn't tell an absent flag from a false
 * one.
 */
const falseIfAbsent = orElse(z.boolean(), () => false)

/**
 * `{ artistId: 'a', genres: ['Jazz'] }` is enough for a full record: the flags become false,
 * `type` becomes 'individual' and the genre becomes `{ name: 'Jazz' }` under `localizedGenres`.
 * That list has no default, so an artist with neither genre key is refused.
 */
const info = ArtistId.extend({
  tarnArtistId: orNone(z.string()),
  birthDate: orNone(z.string()),
  birthPlace: orNone(z.string()),
  deathDate: orNone(z.string()),
  deathPlace: orNone(z.string()),
  isClassicalComposerOnly: falseIfAbsent,
  type: orElse(z.string(), () => 'individual'),
  localizedGenres: z.array(GivenGenre),
  tags: orNone(z.array(TagJson)),
  isClassical: falseIfAbsent,
  isInLibrary: falseIfAbsent,
})

/** The artist's facts. */
export const ArtistInfoData = withLocalizedGenres(info)
export type ArtistInfoData = z.infer<typeof ArtistInfoData>

/** By each of which the albums of a group may be sorted. */
export const LibraryAlbumSortKeys = z.object({
  popularity: z.string(),
  date: z.string(),
  albumTitle: z.string(),
})
export type LibraryAlbumSortKeys = z.infer<typeof LibraryAlbumSortKeys>

/**
 * All three sort keys are required, and an item that lacks one refuses the whole section. They are
 * texts, `popularity` too, so a plain comparison goes by characters and puts '10' before '9'.
 */
export const LibraryAlbumItem = AlbumId.extend({ sortKeys: LibraryAlbumSortKeys })
export type LibraryAlbumItem = z.infer<typeof LibraryAlbumItem>

/**
 * A group without `items` is kept as an empty group, so readers can't count on a first item.
 */
export const LibraryAlbumsGroup = z.object({
  type: orNone(z.string()),
  collaboratorName: orNone(z.string()),
  items: listOf(LibraryAlbumItem),
})
export type LibraryAlbumsGroup = z.infer<typeof LibraryAlbumsGroup>

/** An artist's albums in the library. */
export const LibraryAlbumsData = z.object({ groups: z.array(LibraryAlbumsGroup) })
export type LibraryAlbumsData = z.infer<typeof LibraryAlbumsData>

export const LibraryCompositionsData = z.object({ items: z.array(CompositionId) })
export type LibraryCompositionsData = z.infer<typeof LibraryCompositionsData>

/**
 * Holds bare ID strings where the neighbouring sections hold objects such as `{ albumId }`.
 * Nothing has a default here: `isComposer` must be sent, unlike the flags of the artist's facts.
 */
export const RecommendedAlbumsForArtistData = z.object({
  isComposer: z.boolean(),
  appearsOnAlbumIds: z.array(z.string()),
  latestAlbumIds: z.array(z.string()),
  recommendedAlbumIds: z.array(z.string()),
})
export type RecommendedAlbumsForArtistData = z.infer<typeof RecommendedAlbumsForArtistData>

export const InTheirPrimeData = z.object({
  startYear: wholeNumber,
  endYear: wholeNumber,
  albums: z.array(AlbumWithExtras),
})
export type InTheirPrimeData = z.infer<typeof InTheirPrimeData>

export const ArtistsBornInData = z.object({
  artists: z.array(ArtistWithExtras),
  isGroupsOnly: z.boolean(),
  location: z.string(),
})
export type ArtistsBornInData = z.infer<typeof ArtistsBornInData>

export const CollaboratorsData = z.object({ artists: z.array(ArtistId), tracks: z.array(TrackId) })
export type CollaboratorsData = z.infer<typeof CollaboratorsData>

export const PerformingTheMusicOfData = z.object({ artist: ArtistId, tracks: z.array(TrackId) })
export type PerformingTheMusicOfData = z.infer<typeof PerformingTheMusicOfData>

/**
 * `type` is compared only later, in `artistsByRelationship`; entries of a sort unknown there are
 * read without complaint and then match nothing.
 */
export const ArtistRelationshipsData = z.object({
  relationships: z.array(ArtistRelationship),
  artistName: orNone(z.string()),
})
export type ArtistRelationshipsData = z.infer<typeof ArtistRelationshipsData>

/** As the server names them, seen from the other artist. */
const relationships = {
  founder: 'Founder',
  conducted: 'Conducted',
  studiedWith: 'StudiedWith',
  associatedWith: 'IsAssociatedWith',
  collaborators: 'CollaboratorWith',
  followers: 'Influenced',
  influences: 'Followed',
}

/**
 * Translates the key into the server's name and keeps the entries whose `type` equals it exactly,
 * in the server's order and cut down to the ID. The pair that looks swapped is meant so: whoever
 * the artist 'Influenced' is one of the `followers`, and whoever the artist 'Followed' is one of
 * the `influences`. Without a match the list is empty, and repeated artists stay repeated.
 */
export const artistsByRelationship = (
  data: ArtistRelationshipsData,
  relationship: keyof typeof relationships,
): ArtistId[] =>
  data.relationships
    .filter(({ type }) => type === relationships[relationship])
    .map(({ artistId }) => ({ artistId }))
