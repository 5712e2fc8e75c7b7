/*
 * Checks how credits become the names under a track, and how an album's tracks become lines whose
 * common facts move up to a performance or to the album. Short texts such as "Composer Bach" are
 * turned into credits, and results are boiled down to names and line labels, so that each
 * expectation reads at a glance. The first group calls `trackInfoOf` directly; the others build a
 * whole listing through `listingOf`.
 */
import { describe, expect, test } from 'vitest'
import { TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { ArtistLite } from '#src/records/artist_records.ts'
import { TrackListingRow } from '#src/records/track_records.ts'
import { AlbumTrackListing, type TrackLine } from './album_track_listing.ts'
import { creditLists, getCompositionDate, type TrackInfo, trackInfoOf } from './track_info.ts'

/**
 * The id is the name, so two credits of one name match both by id and as whole values; the listing
 * compares in both ways.
 */
const artist = (artistId: string, fields = {}) => ArtistLite.parse({ artistId, name: artistId, ...fields })

/** "Composer/Arranger Bach": a credit's type, its role unless that is the same, and the artist. */
function credit(text: string) {
  const [what = '', ...name] = text.split(' ')
  // "Other/Librettist Da" gives the type Other and the role Librettist; "Conductor Karajan" has no
  // slash, so its role is Conductor too.
  const [type, role = type] = what.split('/')
  return { type, role: { name: role }, artist: artist(name.join(' ')) }
}

/** Of each list that isn't empty, the names. */
const namesOf = (info: TrackInfo) =>
  Object.fromEntries(
    creditLists
      .filter(list => info[list].length > 0)
      .map(list => [list, info[list].map(({ name }) => name).join(' ')]),
  )

describe('a track names', () => {
  // What is left of the options after genre and main artists goes into the track's metadata, which
  // is how the dates below get there.
  const infoOf = (credits: string[], { genre = 'Classical', mainArtists = ['Orchestra'], ...track } = {}) =>
    trackInfoOf(
      {
        mainArtists: mainArtists.map(name => artist(name)),
        isClassical: genre === 'Classical',
        showComposers: genre !== 'Pop',
      },
      trackMetadata('t', { performanceId: 'p', ...track }),
      { credits: credits.map(text => credit(text) as never) },
    )

  // A librettist counts only under the type Composer, so Da is dropped and Ponte stays. Cole,
  // composer and lyricist in one, is named once, but Bach stays as his own arranger. Karajan as
  // conductor is no longer an ensemble.
  test.each([
    [['Composer Bach', 'Composer/Arranger Bach'], { composers: 'Bach', arrangers: 'Bach' }],
    [['Composer/Arranger Busoni'], { arrangers: 'Busoni' }],
    [['Composer Mozart', 'Other/Librettist Da'], { composers: 'Mozart' }],
    [['Composer Mozart', 'Composer/Librettist Ponte'], { composers: 'Mozart', librettists: 'Ponte' }],
    [['Composer Cole', 'Composer/Lyricist Cole'], { composers: 'Cole' }],
    [
      ['Conductor Karajan', 'Ensemble Karajan', 'Ensemble Berliner', 'MainPerformer Mutter'],
      { conductors: 'Karajan', ensembles: 'Berliner', mainPerformers: 'Mutter' },
    ],
  ])('of %j on a classical album', (credits, expected) => {
    // `namesOf` leaves out empty lists, so this also proves that nobody stands in a list which
    // `expected` lacks.
    expect(namesOf(infoOf(credits))).toEqual(expected)
  })

  test('nobody whom the album names already, and no writers in pop', () => {
    const pop = { genre: 'Pop', mainArtists: ['Joni'] }
    expect(namesOf(infoOf(['MainPerformer Joni', 'Composer Joni'], pop))).toEqual({})
    // Joni is left out only while she plays alone: beside a band she is named again, after it.
    expect(namesOf(infoOf(['MainPerformer Joni', 'Ensemble Band'], pop))).toEqual({
      mainPerformers: 'Band Joni',
    })
  })

  test('six performers at most, and rather guests than those of the album', () => {
    const names = ['Star', 'A', 'B', 'C', 'D', 'E', 'F'].map(name => `MainPerformer ${name}`)
    expect(namesOf(infoOf(names, { mainArtists: ['Star'] }))).toEqual({ mainPerformers: 'A B C D E F' })
  })

  // A day of 00 still gives the month, a bare year gives just the year, and a span with equal ends
  // is written once.
  test.each([
    ['19590302', '19590422', 'Mar 1959 - Apr 1959'],
    ['19590302', '19590302', 'Mar 1959'],
    ['19590300', '1960', 'Mar 1959 - 1960'],
    [undefined, '1960', '1960'],
    [undefined, undefined, undefined],
  ])('when it was played, or written: from %s to %s', (start, end, date) => {
    expect(infoOf([], { performanceStartDate: start, performanceEndDate: end } as object).date).toBe(date)
    expect(getCompositionDate({ compositionStartDate: start, compositionEndDate: end })).toBe(date)
  })
})

interface Given {
  performance?: string
  section?: string
  seconds?: number
  isHidden?: boolean
  isLive?: boolean
  credits?: string[]
  date?: string
}

/**
 * Tracks and rows come from the same list in the same order, since `fromTracks` pairs them by
 * index. Ids count from 1 by position, hidden tracks included. The default main artist is credited
 * nowhere, so no performer is left out on the album's account.
 */
function listingOf(given: readonly Given[], { mainArtists = ['Nobody'], includeHiddenItems = false } = {}) {
  const core = new TestCore()
  return AlbumTrackListing.fromTracks({
    album: { mainArtists: mainArtists.map(name => artist(name)) },
    albumInfo: { localizedGenres: [{ name: 'Classical' }] },
    includeHiddenItems,
    tracks: given.map(
      ({ performance, seconds, isLive = false, date }, index) =>
        new Track(
          core,
          trackMetadata(`${index + 1}`, {
            performanceId: performance,
            lengthSeconds: seconds,
            performanceStartDate: date,
            isLive,
          }),
        ),
    ),
    rows: given.map(({ section, isHidden = false, credits = [] }, index) =>
      TrackListingRow.parse({
        trackId: `${index + 1}`,
        credits: credits.map(credit),
        isCompositionInteresting: true,
        sectionName: section,
        isTrackHidden: isHidden,
      }),
    ),
  })
}

const shapeOf = ({ lines }: AlbumTrackListing) =>
  lines.map(({ lineType, track, row }) =>
    lineType === 'section' ? `section ${row.sectionName}` : `${lineType} ${track.id}`,
  )

describe('lines', () => {
  // Performances are counted after hidden tracks are gone: "p" with one of its two parts hidden
  // becomes a `singlePart`. Neighbours are compared among shown tracks too, so a hidden one
  // between two parts doesn't bring a second header, while a visible one does.
  test.each<[string, Given[], string[]]>([
    ['no tracks', [], []],
    [
      'sections of a performance',
      [
        { performance: 'p', section: 'A' },
        { performance: 'p', section: 'A' },
        { performance: 'p', section: 'B' },
      ],
      ['performance 1', 'section A', 'multiPart 1', 'multiPart 2', 'section B', 'multiPart 3'],
    ],
    [
      'an interrupted performance',
      [{ performance: 'p' }, {}, { performance: 'p' }],
      ['performance 1', 'multiPart 1', 'track 2', 'performance 3', 'multiPart 3'],
    ],
    [
      'hidden tracks',
      [{ performance: 'p' }, { performance: 'p', isHidden: true }, { isHidden: true }, { performance: 'q' }],
      ['singlePart 1', 'singlePart 4'],
    ],
    [
      'a hidden track within',
      [{ performance: 'p' }, { isHidden: true }, { performance: 'p' }],
      ['performance 1', 'multiPart 1', 'multiPart 3'],
    ],
  ])('%s', (_, given, expected) => expect(shapeOf(listingOf(given))).toEqual(expected))

  test('a performance is as long as its parts, where all lengths are known', () => {
    const lengthOf = (...seconds: (number | undefined)[]) =>
      listingOf(seconds.map(each => ({ performance: 'p', seconds: each }) as Given)).lines[0]!.lengthSeconds
    expect([lengthOf(60, 90), lengthOf(60, undefined)]).toEqual([150, undefined])
  })
})

describe('what many tracks have in common is said once', () => {
  // Lines without info, such as section headers, are skipped; an empty list is a line whose facts
  // have all moved up.
  const said = (listing: AlbumTrackListing) => {
    const textOf = (info: TrackInfo) => [
      ...Object.values(namesOf(info)),
      ...(info.date ? [info.date] : []),
      ...(info.isAlsoPerformedBy ? ['also'] : []),
      ...(info.isLive ? ['live'] : []),
    ]
    return {
      album: textOf(listing.allTrackInfo),
      lines: listing.lines.flatMap(({ trackInfo }: TrackLine) => (trackInfo ? [textOf(trackInfo)] : [])),
    }
  }

  test('for the whole album', () => {
    const tracks = [
      { date: '1959', credits: ['Composer Miles', 'MainPerformer Bill', 'MainPerformer Wynton'] },
      { date: '1959', credits: ['Composer Miles', 'MainPerformer Bill'] },
    ]
    expect(said(listingOf(tracks))).toEqual({
      album: ['Miles', 'Bill', '1959'],
      lines: [['Wynton', 'also'], ['also']],
    })
    // Without a common date or place, the album's info drops performers who are its main artists:
    // Bill shrinks to "also", while Miles stays as composer.
    const undated = tracks.map(({ credits }) => ({ credits }))
    expect(said(listingOf(undated, { mainArtists: ['Bill', 'Miles'] })).album).toEqual(['Miles', 'also'])
  })

  // With fewer than two lines nothing is shared but performers: Bill plays in every track there is
  // and moves up, Miles stays on the line.
  test('for one track as for an album', () => {
    const tracks = [{ credits: ['Composer Miles', 'MainPerformer Bill'] }]
    expect(said(listingOf(tracks))).toEqual({ album: ['Bill'], lines: [['Miles', 'also']] })
  })

  // The album takes its share first, so Bach goes there and not to the performance. The header
  // then takes Karl, Choir and "live" from its two parts; the third track isn't live and keeps
  // nothing.
  test('for a performance', () => {
    const part = (...credits: string[]) => ({ performance: 'p', isLive: true, credits })
    const tracks = [
      part('Composer Bach', 'Conductor Karl', 'Ensemble Choir', 'MainPerformer Ann'),
      part('Composer Bach', 'Conductor Karl', 'Ensemble Choir', 'MainPerformer Bob'),
      { credits: ['Composer Bach'] },
    ]
    expect(said(listingOf(tracks))).toEqual({
      album: ['Bach'],
      lines: [['Karl', 'Choir', 'live'], ['Ann'], ['Bob'], []],
    })
  })
})
