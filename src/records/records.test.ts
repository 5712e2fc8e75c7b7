/*
 * Checks how the record schemas read JSON and write it back: what may be left out, which values
 * fill the gaps, how old and new shapes of a field come together, and which input is refused. A
 * test parses a small literal and compares the result; several also write it with toJson and parse
 * that again, so that reading and writing stay inverse. The tests share no data, but one changes
 * the time zone of the process and has to restore it.
 */
import { expect, test } from 'vitest'
import { toJson } from '#common/json_records.ts'
import { AlbumFormat, AlbumLite, ShowData } from './album_records.ts'
import { ArtistLite } from './artist_records.ts'
import { contentSourceFromName } from './content_source.ts'
import { CreditSummary } from './credit_summary.ts'
import { SmartDownloadResponse } from './downloads/download_records.ts'
import { FolderItem } from './folder_records.ts'
import { Genre, GenreFull } from './genre_records.ts'
import { Kestid } from './kestid.ts'
import { mediaSourceFromId } from './media_source.ts'
import { TrackMetadata } from './metadata.ts'
import { shownDate } from './performance_date.ts'
import { syncResponseStatusFrom } from './sync_response_status.ts'
import { TrackCredit } from './track_records.ts'

test('an album of a track needs little and is written whole', () => {
  const album = AlbumLite.parse({ albumId: 'a', title: 'Title', albumArtist: 'Artist' })
  // Compares the text and not the object, so the order of the keys counts too, and a field without
  // a value must be written as null rather than left out.
  expect(JSON.stringify(toJson(AlbumLite, album))).toBe(
    '{"albumId":"a","title":"Title","albumArtist":"Artist","imageUri":null,"releaseDate":null,' +
      '"recordingStartDate":null,"recordingEndDate":null,"originalReleaseDate":null,"mainArtists":[],' +
      '"isClassical":false,"isComposerRelevant":false,"showData":null}',
  )
  expect(ArtistLite.parse({ artistId: 'x', name: 'X' })).toMatchObject({ isNameOnly: false })
  // The rate is cut and not rounded, which would give 44101.
  expect(AlbumFormat.parse({ sampleRate: 44100.7 })).toMatchObject({ sampleRate: 44100 })
})

// A role comes as a word beside a localized object, as a word alone, or as the object itself. In
// the first row the localized object wins, so "Voice" is dropped.
test.each([
  [{ localizedRole: { name: 'Vocal', localizedName: 'Gesang' }, role: 'Voice' }, 'Vocal', 'Gesang'],
  [{ role: 'Vocal' }, 'Vocal', null],
  [{ role: { name: 'Vocal', localizedName: 'Gesang' }, localizedRole: null }, 'Vocal', 'Gesang'],
])('reads the role %j', (given, name, localizedName) => {
  const credit = TrackCredit.parse({ ...given, type: 'MainPerformer', artist: { artistId: 'x', name: 'X' } })
  expect(toJson(TrackCredit, credit)).toMatchObject({ role: { name, localizedName }, type: 'MainPerformer' })
  // Written records have the object under "role", like the third row, so reading must go on
  // accepting that shape.
  expect(TrackCredit.parse(toJson(TrackCredit, credit))).toEqual(credit)
})

// A time without a zone stays without one, and a bare date gets midnight. An offset is converted
// to UTC: 23:30 at -02:00 is 01:30 of the next day, hence day 5.
test.each([
  ['1999-07-04T20:30:00Z', '1999-07-04T20:30:00.000Z', 4],
  ['1999-07-04T00:00:00.000', '1999-07-04T00:00:00.000', 4],
  ['1999-07-04', '1999-07-04T00:00:00.000', 4],
  ['1999-07-04T23:30:00-02:00', '1999-07-05T01:30:00.000Z', 5],
])('a show of %s keeps its day wherever the phone is', (text, written, day) => {
  const zone = process.env['TZ']
  try {
    // One place lies behind UTC and one ahead. Shown in local time, 20:30 UTC on 4 July would be 5
    // July in Tokyo, and midnight UTC would still be 3 July in Los Angeles.
    for (const place of ['America/Los_Angeles', 'Asia/Tokyo']) {
      process.env['TZ'] = place
      const { performanceDate } = ShowData.parse({ performanceDate: text })
      expect([performanceDate, shownDate(performanceDate!).getDate()]).toEqual([written, day])
    }
  } finally {
    // Node turns what is assigned here into text, so undefined would become a zone named
    // "undefined"; a variable that wasn't set must be deleted.
    if (zone === undefined) delete process.env['TZ']
    else process.env['TZ'] = zone
  }
})

// Without "download" the answer can't be read at all, while null for "remove" counts as an empty
// list.
test.each([
  [{ remove: [{ objectType: 'album', objectId: 'a' }] }, undefined],
  [
    { download: [], remove: null },
    { download: [], remove: [] },
  ],
])('reads the choice of smart downloads %j', (given, read) =>
  expect(SmartDownloadResponse.safeParse(given).data).toEqual(read),
)

test.each(['soon', '1999-13-41', 4])('refuses a show of %j', performanceDate =>
  expect(ShowData.safeParse({ performanceDate }).success).toBe(false),
)

test('genres hold their parents, but not on their own page', () => {
  const genre = { name: 'Bebop', parentGenre: { name: 'Jazz', parentGenre: { name: 'Music' } } }
  expect(toJson(Genre, Genre.parse(genre))).toMatchObject(genre)
  const page = GenreFull.parse({ ...genre, subGenres: [genre], parent: 'Jazz' })
  // Unlike toMatchObject, toEqual fails for a further key with a value, so a parentGenre that was
  // kept would show here.
  expect(toJson(GenreFull, page)).toEqual({
    name: 'Bebop',
    localizedName: null,
    imageUri: null,
    subGenres: [expect.objectContaining({ name: 'Bebop' })],
    parent: 'Jazz',
    localizedParent: null,
    description: null,
  })
})

// An item that is text or absent is read as none and leaves the folder's entry valid. The reason
// is dropped for an auxFile but kept, in another spelling, for a skippedFile.
test.each([
  ['track', { trackId: 't' }, { trackId: 't' }],
  ['auxFile', { fileKey: 'k', type: 'image', reason: 'io_failure' }, { fileKey: 'k', type: 'image' }],
  ['skippedFile', { reason: 'corrupt_file' }, { reason: 'corruptFile' }],
  ['folder', {}, { isFavorite: false, isBanned: false }],
  ['folder', 'text', undefined],
  ['folder', undefined, undefined],
])('a folder holds a %s: %j', (type, item, read) => {
  const entry = { contentLocation: { locationId: 'l', relativePath: 'a/b' }, type, item }
  const found = FolderItem.parse(entry)
  expect(found.item).toEqual(read)
  // JSON.stringify leaves out a key that holds undefined, so this covers an entry without any
  // "item".
  if (item === undefined) expect(FolderItem.parse(JSON.parse(JSON.stringify(entry)))).toEqual(found)
  expect(FolderItem.parse(toJson(FolderItem, found))).toEqual(found)
})

test('an unknown reason for skipping a file fails the entry', () => {
  const entry = { contentLocation: { locationId: 'l', relativePath: 'a' }, type: 'skippedFile' }
  expect(FolderItem.safeParse({ ...entry, item: { reason: 'bad mood' } }).success).toBe(false)
})

test('a track needs to say whether it has lyrics', () => {
  const track = {
    trackId: 't',
    title: 'T',
    album: { albumId: 'a', title: 'A', albumArtist: 'B' },
    lengthSeconds: 215.7,
    credits: [],
    hasLyrics: false,
    isPick: false,
    isLive: false,
    containsExplicitContent: false,
  }
  // The track has hasLyrics and fails all the same: the key that is required is hasLRC, which the
  // next parse adds.
  expect(TrackMetadata.safeParse(track).success).toBe(false)
  expect(TrackMetadata.parse({ ...track, hasLRC: true })).toMatchObject({
    lengthSeconds: 215,
    trackNumber: 0,
    isAvailableForPlayback: true,
    locationId: '',
  })
})

test('names and letters are found in any case', () => {
  expect(['tidal', 'Nugs', 'Local', '', undefined].map(contentSourceFromName)).toEqual([
    'tidal',
    'nugs',
    'unknown',
    'unknown',
    'unknown',
  ])
  expect(['D', '!'].map(mediaSourceFromId)).toEqual(['downloaded', 'unknown'])
  // No status at all counts as "ok", but an empty one is "unknown".
  expect([undefined, 'OK', 'clientupdaterequired', ''].map(syncResponseStatusFrom)).toEqual([
    'ok',
    'ok',
    'clientUpdateRequired',
    'unknown',
  ])
})

test('an id tells its kind', () => {
  const kinds = (id: string) => [Kestid.isAlbum(id), Kestid.isArtist(id), Kestid.isComposition(id)]
  expect(['103:1:x', '104:1', '100', 'playlist', ''].map(kinds)).toEqual([
    [true, false, false],
    [false, true, false],
    [false, false, true],
    [false, false, false],
    [false, false, false],
  ])
})

test('credits of an album name roles alone, or in the language of the user', () => {
  const lists = { types: [], trackIds: [], productionRoles: [], performanceRoles: [], composerRoles: [] }
  const plain = { artistId: 'a', roles: ['Vocal', 'Piano'], ...lists }
  expect(CreditSummary.parse(plain).roles).toEqual([{ name: 'Vocal' }, { name: 'Piano' }])
  const localized = { ...plain, localizedRoles: [{ name: 'Vocal', localizedName: 'Gesang' }] }
  // One localized list without the other three is refused.
  expect(CreditSummary.safeParse(localized).success).toBe(false)
  const read = CreditSummary.parse({
    ...localized,
    localizedProductionRoles: [],
    localizedPerformanceRoles: [],
    localizedComposerRoles: [],
  })
  // The localized list replaces the plain one: "Piano", which it doesn't have, is gone.
  expect(read.roles).toEqual([{ name: 'Vocal', localizedName: 'Gesang' }])
  expect(CreditSummary.parse(toJson(CreditSummary, read))).toEqual(read)
})
