/*
 * Answers a wish from the downloaded tracks alone. Release years narrow the tracks first; if
 * nothing else was named, all that remain become one shuffled mix. Otherwise artists, albums and
 * songs are built from them as offers, indexed by title, and the best match is returned, or
 * undefined if there is none.
 */
import { sortedBy } from '#common/sorted_by.ts'
import { VoiceIndex } from '#common/voice_index.ts'
import { artistSummary, artistSummaryString } from '#src/library/display/track_texts.ts'
import type { Track } from '#src/library/objects/track.ts'
import { mixOf, type Offer } from './offer.ts'
import { anyMusic } from './read_spoken_wish.ts'
import { releaseYearOf } from './release_years.ts'
import type { SpokenWish } from './spoken_wish.ts'

/** Finds what was named among the tracks that are on the phone, for when no server can be asked. */
export function searchDownloads(
  { albumName, artistName, isNarrowed, mediaType, name, releaseYears }: SpokenWish,
  tracks: readonly Track[],
): Offer | undefined {
  const yearOf = ({ state: { album } }: Track) =>
    releaseYearOf(album.originalReleaseDate ?? album.releaseDate)
  // A track without a year becomes NaN, which fails every comparison and so stays out even of an
  // open range.
  const ofTime = releaseYears ? tracks.filter(track => releaseYears.has(yearOf(track) ?? NaN)) : tracks
  if (releaseYears && !isNarrowed && anyMusic.test(name)) {
    const mix = mixOf(ofTime)
    return mix && { ...mix, isShuffled: true }
  }
  const index = new VoiceIndex(offersOf(ofTime), ({ title, artist }) => [
    title,
    artist && `${artist} ${title}`,
  ])
  const found = [...index.find([artistName, name || albumName].join(' '))]
  const isWanted = ({ result: { type } }: Offer) => type === mediaType
  // The wanted type is worth half a point of sureness: 0.8 of that type counts 13, a full 1 of
  // another only 10.
  const sorted = sortedBy(found, ([offer, sure]) => Math.round(sure * 10) + (isWanted(offer) ? 5 : 0), false)
  return sorted[0]?.[0]
}

/** Artists, albums and songs, in this order. */
function offersOf(tracks: readonly Track[]): Offer[] {
  // A track with several artists is listed under each of them.
  const ofArtists = Map.groupBy(
    tracks.flatMap(track => artistSummary(track.state).map(({ name }) => ({ name, track }))),
    ({ name }) => name,
  )
  // Grouping keeps the order it is given, so sorting first puts each album's tracks in order.
  const ofAlbums = Map.groupBy(
    sortedBy(tracks, ({ looseOrderingKey }) => looseOrderingKey),
    ({ state }) => state.album.albumId,
  )
  return [
    // What the phone knows of an artist may be no more than the name.
    ...[...ofArtists].map(([title, own]) => ({
      ...mixOf(own.map(({ track }) => track))!,
      title,
      artist: undefined,
      isShuffled: true,
    })),
    ...[...ofAlbums.values()].map(own => mixOf(own)!),
    ...tracks.map(track => ({
      result: { type: 'track' as const, id: track.id },
      title: track.state.title,
      artist: artistSummaryString(track.state),
      tracks: [track],
    })),
  ]
}
