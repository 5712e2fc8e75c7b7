import { sortedBy } from '#common/sorted_by.ts'
import { VoiceIndex } from '#common/voice_index.ts'
import { artistSummary, artistSummaryString } from '#src/library/display/track_texts.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Offer } from './offer.ts'
import type { SpokenWish } from './spoken_wish.ts'

/** Finds what was named among the tracks that are on the phone, for when no server can be asked. */
export function searchDownloads(
  { albumName, artistName, mediaType, name }: SpokenWish,
  tracks: readonly Track[],
): Offer | undefined {
  const index = new VoiceIndex(offersOf(tracks), ({ title, artist }) => [
    title,
    artist && `${artist} ${title}`,
  ])
  const found = [...index.find([artistName, name || albumName].join(' '))]
  const isWanted = ({ result: { type } }: Offer) => type === mediaType
  const sorted = sortedBy(found, ([offer, sure]) => Math.round(sure * 10) + (isWanted(offer) ? 5 : 0), false)
  return sorted[0]?.[0]
}

/** Artists, albums and songs, in this order. */
function offersOf(tracks: readonly Track[]): Offer[] {
  const offers = new Map<string, Offer & { readonly tracks: Track[] }>()
  const add = (track: Track, id: string, offer: Offer) =>
    offers.getOrInsertComputed(id, () => ({ ...offer, tracks: [] })).tracks.push(track)
  for (const track of tracks)
    for (const { artistId: id, name: title } of artistSummary(track.state))
      add(track, id, { result: { type: 'artist', id }, title, isShuffled: true })
  for (const track of sortedBy(tracks, ({ looseOrderingKey }) => looseOrderingKey)) {
    const { albumId: id, albumArtist: artist, title } = track.state.album
    add(track, id, { result: { type: 'album', id }, title, artist })
  }
  for (const track of tracks) {
    const { id, state } = track
    add(track, id, { result: { type: 'track', id }, title: state.title, artist: artistSummaryString(state) })
  }
  return [...offers.values()]
}
