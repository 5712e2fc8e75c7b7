/*
 * Describes the sections of the home page: daily picks, genres with their artists, listening
 * statistics and editorial playlists. The picks are read leniently, with nearly all their fields
 * optional, while the statistics must be complete or the section is refused. Maxima and totals
 * come from the server with the lists they belong to and aren't computed here.
 */
import * as z from 'zod'
import { listOf, orNone, wholeNumber } from '#common/json_records.ts'
import { AlbumWithMinutesPlayed } from '#src/records/album_records.ts'
import { ArtistWithMinutesPlayed } from '#src/records/artist_records.ts'
import { PlaylistItem } from '#src/records/collection_items.ts'
import { Genre, GenreWithMinutesPlayed } from '#src/records/genre_records.ts'
import { AlbumId, ArtistId } from '#src/records/object_id.ts'
import { PlaylistJson } from '../playlist_json.ts'
import { PlaylistsData } from './object_lists.ts'

/** Albums for today, with the reason why. */
export const DailyPicksBox = z.object({
  oneBoxType: orNone(z.string()),
  reason: orNone(z.string()),
  itemType: orNone(z.string()),
  albums: listOf(AlbumId),
  displayAlbums: orNone(z.array(AlbumId)),
  displayArtists: orNone(z.array(z.string())),
  seedAlbum: orNone(AlbumId),
  seedArtist: orNone(ArtistId),
  genres: orNone(z.array(z.string())),
})
/**
 * Even `{}` is a valid box and reads as `{ albums: [] }`. `displayAlbums` has no such default: it
 * stays unset, so there an absent list can be told from an empty one.
 */
export type DailyPicksBox = z.infer<typeof DailyPicksBox>

export const DailyPicksData = z.object({
  boxes: z.array(DailyPicksBox),
  generatedForDate: orNone(z.string()),
})
export type DailyPicksData = z.infer<typeof DailyPicksData>

/**
 * `localizedGenre` goes straight to `Genre`, without the step by which `GivenGenre` accepts a bare
 * name; the plain name has its own required field, `genre`.
 */
export const GenresForYouGenre = z.object({
  genre: z.string(),
  localizedGenre: orNone(Genre),
  artists: z.array(ArtistId),
})
export type GenresForYouGenre = z.infer<typeof GenresForYouGenre>

export const GenresForYouData = z.object({ genres: z.array(GenresForYouGenre) })
export type GenresForYouData = z.infer<typeof GenresForYouData>

export const WhatYouveBeenListeningToData = z.object({
  isProfileEmpty: z.boolean(),
  period: z.string(),
  validPeriods: z.array(z.string()),
  topArtists: z.array(ArtistWithMinutesPlayed),
  maxArtistMinutesPlayed: wholeNumber,
  topAlbums: z.array(AlbumWithMinutesPlayed),
  maxAlbumMinutesPlayed: wholeNumber,
  genres: z.array(GenreWithMinutesPlayed),
})
export type WhatYouveBeenListeningToData = z.infer<typeof WhatYouveBeenListeningToData>

/**
 * Lengths aren't compared: whoever pairs `dates` with `dailyMinutesPlayed` by index must allow for
 * lists of different length.
 */
export const RecentListeningData = z.object({
  dates: z.array(z.string()),
  dailyMinutesPlayed: z.array(wholeNumber),
  maxDailyMinutesPlayed: wholeNumber,
  weeklyMinutesPlayed: z.array(wholeNumber),
  maxWeeklyMinutesPlayed: wholeNumber,
  totalMinutesPlayed: wholeNumber,
})
export type RecentListeningData = z.infer<typeof RecentListeningData>

/**
 * The very same schema under a second name, so a change to `PlaylistsData` applies here too. The
 * type needs its own alias below, as a constant doesn't carry one along.
 */
export const TarnEditorialPlaylistsData = PlaylistsData
export type TarnEditorialPlaylistsData = PlaylistsData

/**
 * Null or absent `items` give an empty list, whereas the list of playlists above is required.
 */
export const TarnEditorialPlaylistItems = z.object({ items: listOf(PlaylistItem) })
export type TarnEditorialPlaylistItems = z.infer<typeof TarnEditorialPlaylistItems>

export const TarnEditorialPlaylistInfo = z.object({
  playlist: PlaylistJson,
  description: orNone(z.string()),
  externalLink: orNone(z.string()),
  genres: listOf(z.string()),
})
export type TarnEditorialPlaylistInfo = z.infer<typeof TarnEditorialPlaylistInfo>
