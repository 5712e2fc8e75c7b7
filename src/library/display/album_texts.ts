import { audioFormatString } from '#src/library/audio_formats.ts'
import type { AlbumFormat, AlbumLite, Venue } from '#src/records/album_records.ts'
import { shownDate } from '#src/records/performance_date.ts'
import { localizedDate } from './localized_date.ts'

type Show = Pick<AlbumLite, 'showData'>

/** "Boulder, Colorado" */
export const locationOfVenue = ({ city, state, country }: Venue): string =>
  [city, state, country].filter(Boolean).slice(0, 2).join(', ')

/** Where a live show was played; none for other albums. */
export const venueLocation = ({ showData }: Show): string | undefined =>
  showData?.venue && locationOfVenue(showData.venue)

/** A live show goes by its venue. */
export const listingTitle = ({ title, showData }: Pick<AlbumLite, 'title' | 'showData'>): string =>
  showData?.venue?.name ?? title

/** "Jul 4, 1999 · Boulder, Colorado", as far as it is known. */
export function showDateAndLocation(album: Show): string {
  const date = album.showData?.performanceDate
  return [date && localizedDate(shownDate(date), 'yMMMd'), venueLocation(album)].filter(Boolean).join(' · ')
}

export const albumFormatString = ({ isMixed, ...format }: AlbumFormat): string =>
  audioFormatString({ ...format, mixedFormat: isMixed })
