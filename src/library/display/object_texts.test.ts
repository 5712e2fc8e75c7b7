import { beforeAll, expect, test } from 'vitest'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { AlbumLite } from '#src/records/album_records.ts'
import { ArtistLite } from '#src/records/artist_records.ts'
import { Mix } from '#src/records/mix_records.ts'
import { albumFormatString, listingTitle, locationOfVenue, showDateAndLocation } from './album_texts.ts'
import { mixFeaturing, mixImageUri, mixTitle } from './mix_texts.ts'
import { isNameOnlyArtistName } from './name_only_artists.ts'
import { LinkFragment, splitsOfReview } from './review_fragments.ts'
import { artistSummary, artistSummaryString, titleWithWorkOnce } from './track_texts.ts'

beforeAll(() => void S.load(new Locale('en')))

const artist = (artistId: string, fields = {}) => ArtistLite.parse({ artistId, name: artistId, ...fields })
const credit = (type: string, who: ArtistLite) => ({ type, role: { name: type }, artist: who })
const album = (fields = {}) =>
  AlbumLite.parse({ albumId: 'a', title: 'Title', albumArtist: 'Band', ...fields })

test('a track is by those who matter on its album, the best known first', () => {
  const credits = [
    credit('MainPerformer', artist('A', { artistPopularity: 0.2 })),
    credit('Composer', artist('B', { composerPopularity: 0.9 })),
    credit('Conductor', artist('D')),
    credit('MainPerformer', artist('?', { isNameOnly: true, artistPopularity: 1 })),
  ]
  const summary = (fields: object) =>
    artistSummary({ credits, album: album({ mainArtists: [artist('C'), artist('A')], ...fields }) })
      .map(({ name }) => name)
      .join('')
  expect([summary({ isComposerRelevant: true }), summary({ isClassical: true }), summary({})]).toEqual([
    'BAC',
    'ADC',
    'AC',
  ])
  const nobody = [credit('MainPerformer', artist('?', { isNameOnly: true }))]
  expect(artistSummaryString({ credits: nobody, album: album() })).toBe('?')
  expect(artistSummaryString({ credits: [], album: album() })).toBe('Band')
})

test.each([
  ['Symphony: Symphony: Allegro', 'Symphony: Allegro'],
  ['Symphony: Allegro', 'Symphony: Allegro'],
  [': : x', ': : x'],
  ['Song', 'Song'],
])('the title %j is shown as %j', (title, shown) => expect(titleWithWorkOnce({ title })).toBe(shown))

test('a live show goes by its venue and day', () => {
  const venue = { name: 'Red Rocks', state: 'Colorado', country: 'USA' }
  const show = album({ showData: { performanceDate: '1999-07-04', venue } })
  expect([listingTitle(show), showDateAndLocation(show)]).toEqual([
    'Red Rocks',
    'Jul 4, 1999 · Colorado, USA',
  ])
  expect([listingTitle(album()), showDateAndLocation(album())]).toEqual(['Title', ''])
  expect(locationOfVenue({ country: 'France', city: '' })).toBe('France')
  expect(albumFormatString({ format: 'Flac', sampleRate: 96000, bitsPerSample: 24 })).toBe(
    'FLAC 96 kHz 24bit',
  )
})

test('a mix features the artists that it is built around', () => {
  const mix = (...touchstones: string[]) =>
    Mix.parse({
      mixId: 'm',
      descriptionType: 'GenreMix',
      genreMixDescription: { genreName: 'Jazz', imageUris: ['one', 'two'], touchstones },
    })
  expect(
    [mix(), mix('A'), mix('A', 'B', 'C'), mix('A', 'B', 'C', 'D')].map(each => mixFeaturing(each, S.current)),
  ).toEqual(['', 'Featuring A', 'Featuring A, B and C', 'Featuring A, B, C and more'])
  const arabic = 'فرقة'
  expect(mixFeaturing(mix(arabic, 'B', 'C'), S.current)).toContain(`\u2068${arabic}\u2069, B`)
  expect([mixTitle(mix()), mixImageUri(mix())]).toEqual(['Jazz', 'one'])
})

test.each([
  ['a [[103:1|Blue [Deluxe]]] b [[104:1|Joni]] c', ['a ', 'album Blue [Deluxe]', ' b ', 'artist Joni', ' c']],
  ['[[104:1|Joni]]', ['artist Joni']],
  ['[[5:1|Genre]] [[', ['undefined Genre', ' [[']],
  ['a [[]] b [[104:1|Joni]]', ['a ', 'undefined ', ' b ', 'artist Joni']],
  ['a [[\nb [[104:1|Joni]]', ['a [[\nb ', 'artist Joni']],
  ['MCMXX]] and [[plain]]', ['MCMXX]] and ', 'undefined plain']],
  ['', []],
])('cuts %j at its links', (text, expected) => {
  const review = { text }
  const fragments = splitsOfReview(review)
  expect(
    fragments.map(each => (each instanceof LinkFragment ? `${each.targetType} ${each.text}` : each.text)),
  ).toEqual(expected)
  if (text) expect(splitsOfReview(review)).toBe(fragments)
})

test('some names are nobody', () => {
  const names = ['Various Artists', 'ANON.', 'Irish Traditional', 'anonymous ', 'Joni']
  expect(names.map(isNameOnlyArtistName)).toEqual([true, true, true, false, false])
})
