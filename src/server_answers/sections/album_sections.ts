/*
 * Describes the sections of the album page: the album's facts, its versions and the lists of
 * related albums. The facts need a step before zod checks them, since the server sends genres
 * under two keys and in two forms; `withLocalizedGenres` settles the key and `GivenGenre` the
 * form, and the artist sections use both as well. Both are codecs, so a record can also be written
 * as JSON and read again.
 */
import * as z from 'zod'
import { jsonObject, listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { Genre } from '#src/records/genre_records.ts'
import { AlbumId, ArtistId } from '#src/records/object_id.ts'
import { TagJson } from '../tag_json.ts'

/** The server may also give a genre's name alone. */
export const GivenGenre = z.codec(z.unknown(), Genre, {
  // Runs before `Genre` checks the value, hence the cast: 'Jazz' becomes `{ name: 'Jazz' }`, an
  // object passes unchanged, and whatever else comes is left for `Genre` to judge.
  decode: genre => (typeof genre === 'string' ? { name: genre } : genre) as never,
  // Writes the object even if a bare name was read; `decode` takes both, so the record survives
  // the round trip.
  encode: genre => genre,
})

/**
 * `localizedGenres` is required although the server may send only `genres`, so this schema is to
 * be used through `withLocalizedGenres`, which fills the key first.
 */
const info = AlbumId.extend({
  mainArtistsIds: z.array(z.string()),
  rating: orNone(wholeNumber),
  tags: orNone(z.array(TagJson)),
  localizedGenres: z.array(GivenGenre),
  addedDate: orNone(z.string()),
  recordingStartDate: orNone(z.string()),
  recordingEndDate: orNone(z.string()),
  labels: orNone(z.array(z.string())),
  releaseProductCode: orNone(z.string()),
  releaseCountry: orNone(z.string()),
  releaseCatalogNumber: orNone(z.string()),
  isIdentified: orElse(z.boolean(), () => true),
  /** Names the album's artists, each as a link. */
  albumArtistWithLinks: orNone(z.string()),
})

/** Takes the genres in the user's language where there are any; they are written as the others. */
export const withLocalizedGenres = <Schema extends z.ZodObject>(schema: Schema) =>
  z.codec(jsonObject, schema, {
    // The `??` passes over null and absent alike, but not over an empty list: `localizedGenres:
    // []` wins over a filled `genres`. With neither key the value is undefined, and a schema that
    // requires the list refuses the record. The spread keeps `genres` as well, which a plain
    // `z.object` strips.
    decode: json => ({ ...json, localizedGenres: json['localizedGenres'] ?? json['genres'] }) as never,
    // Renaming the key is enough for reading back: `genres: [{ name: 'Jazz' }]` has no
    // `localizedGenres` beside it, so `decode` falls back to it.
    encode: record =>
      Object.fromEntries(
        Object.entries(record).map(([key, value]) => [key === 'localizedGenres' ? 'genres' : key, value]),
      ),
  })

/** The album's facts. */
export const AlbumInfoData = withLocalizedGenres(info)
export type AlbumInfoData = z.infer<typeof AlbumInfoData>

export const ExploreAlbumsSection = z.object({
  albums: z.array(AlbumId),
  type: z.string(),
  genre: orNone(z.string()),
  startYear: orNone(wholeNumber),
  endYear: orNone(wholeNumber),
})
export type ExploreAlbumsSection = z.infer<typeof ExploreAlbumsSection>

export const ExploreAlbumsData = z.object({ sections: z.array(ExploreAlbumsSection) })
export type ExploreAlbumsData = z.infer<typeof ExploreAlbumsData>

export const SimilarAlbumsData = z.object({ albums: z.array(AlbumId), similarityType: z.string() })
export type SimilarAlbumsData = z.infer<typeof SimilarAlbumsData>

export const MoreFromCollaboratorsData = z.object({ albums: z.array(AlbumId), artists: z.array(ArtistId) })
export type MoreFromCollaboratorsData = z.infer<typeof MoreFromCollaboratorsData>

/**
 * A missing `isFallback` counts as false, whereas a missing `albums` refuses the section.
 */
export const SelectedDiscographyData = z.object({
  isFallback: orElse(z.boolean(), () => false),
  albums: z.array(AlbumId),
})
export type SelectedDiscographyData = z.infer<typeof SelectedDiscographyData>

/** Where the files of a version are. */
export const ContentLocation = z.object({ location: z.string(), path: listOf(z.string()) })
export type ContentLocation = z.infer<typeof ContentLocation>

/**
 * Just the ID is required. `{ albumId: 'a' }` gets empty `formats`, `contentSources` and
 * `contentLocations`, while `version`, `trackCount` and `isPrimary` stay unset, so an unknown
 * `isPrimary` differs from false.
 */
export const AlbumVersion = AlbumId.extend({
  version: orNone(z.string()),
  trackCount: orNone(wholeNumber),
  formats: listOf(z.string()),
  contentSources: listOf(z.string()),
  isPrimary: orNone(z.boolean()),
  contentLocations: listOf(ContentLocation),
})
export type AlbumVersion = z.infer<typeof AlbumVersion>

/**
 * All three lists must be there, even if empty, though each version in them may lack nearly
 * everything.
 */
export const AlbumVersions = z.object({
  libraryGroupVersions: z.array(AlbumVersion),
  libraryOtherVersions: z.array(AlbumVersion),
  streamingVersions: z.array(AlbumVersion),
})
export type AlbumVersions = z.infer<typeof AlbumVersions>
