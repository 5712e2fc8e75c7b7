import type { S } from '#src/l10n/s.ts'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import type { AlbumState } from '#src/library/objects/album.ts'
import type { AlbumType } from '#src/records/album_type.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'

// — Dates, which the server packs —

/** "July 4, 2019", as far as it is known. */
export const packedDateText = (date = ''): string =>
  DateStringDisplayFormatter.fromPackedNumericDateString(date).dateString()

type Recording = Pick<AlbumInfoData, 'recordingStartDate' | 'recordingEndDate'>

/** One date, or from when to when. */
export function recordingDateText({ recordingStartDate, recordingEndDate }: Recording): string {
  const dates = new Set([recordingStartDate, recordingEndDate].filter(date => date !== undefined))
  return [...dates].map(date => packedDateText(date)).join(' - ')
}

type Releases = Pick<AlbumState, 'originalReleaseDate' | 'releaseDate'>

/** When this edition came out, if that isn't when the album did. */
export const laterReleaseDate = ({ originalReleaseDate, releaseDate }: Releases): string | undefined =>
  originalReleaseDate && releaseDate && releaseDate !== originalReleaseDate ? releaseDate : undefined

export interface AlbumDate {
  readonly label: string
  readonly text: string
  /** Where there is no label beside it. */
  readonly phrase: string
}

/** Those that are known. */
export function albumDates(s: S, album: Releases | undefined, info: AlbumInfoData) {
  const dateOf = (text: string, label: string, phrase = (date: string) => date): AlbumDate | undefined =>
    text ? { label, text, phrase: phrase(text) } : undefined
  return {
    released: dateOf(packedDateText(album && laterReleaseDate(album)), s.released),
    added: dateOf(packedDateText(info.addedDate), s.added, s.addedDate),
    recorded: dateOf(recordingDateText(info), s.recorded, s.dateRecordedDate),
  }
}

// — What kind of album it is —

const typeWords: Partial<Record<AlbumType, (s: S) => string>> = {
  single: s => s.albumTypeSingle,
  soundtrack: s => s.albumTypeSoundtrack,
  extendedPlay: s => s.albumTypeEP,
  other: s => s.albumTypeOther,
}

type Kind = Pick<AlbumState, 'albumType' | 'isLive' | 'isBootleg' | 'isCompilation' | 'showData'>

/** "EP, Live"; none for an album like most. */
export function albumTypeText(s: S, album: Kind): string | undefined {
  if (album.showData) return s.show
  const words = [
    album.albumType && typeWords[album.albumType]?.(s),
    album.isLive && s.liveAlbums,
    album.isBootleg && s.bootlegAlbums,
    album.isCompilation && s.compilationAlbums,
  ]
  return words.filter(Boolean).join(', ') || undefined
}
