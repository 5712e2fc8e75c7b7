/*
 * Checks the texts and the behaviour of album track lists, with a few helpers for discs and
 * playlists. The pure functions are tested with tables of input and expected output. The rest
 * mount a real `AlbumTracks` over a sample core: `givenAlbum` stores the objects and builds the
 * page, and `givenScreen` mounts the view and waits for it to settle. Tests that change data
 * afterwards must settle again before they look at the screen.
 */
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { englishMessages } from '#src/l10n/messages_en.ts'
import type { S } from '#src/l10n/s.ts'
import { type TrackInfo, trackInfoOf } from '#src/library/album_listing/track_info.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import { TrackListingRow } from '#src/records/track_records.ts'
import { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { movedItem } from '#src/ui/controls/reorderable_options.tsx'
import { AlbumTracks } from '#src/ui/object_pages/albums/album_tracks.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { lineKeys } from '../playlists/playlist_items.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { discThumbLabel } from './album_track_lines.ts'
import { insetPlace } from './disc_cover_inset.tsx'
import { trackInfoRuns } from './track_info_runs.ts'

givenTestApp()

/**
 * The cast goes through unknown, so the compiler does not check that the English messages match
 * `S`.
 */
const s = englishMessages as unknown as S

/**
 * Starts from the info of a track without credits and lays the given fields over it, so that each
 * case names only what matters to it.
 */
const infoOf = (fields: Partial<TrackInfo>): TrackInfo => ({
  ...trackInfoOf({ mainArtists: [], isClassical: false, showComposers: false }, trackMetadata(), {
    credits: [],
  }),
  ...fields,
})
/**
 * Makes artists whose id equals their name. The cast to never lets these partial objects stand in
 * any list of artists.
 */
const named = (...names: string[]) =>
  names.map(name => ({ artistId: name, name, isNameOnly: false }) as never)

// Each row holds the expected text and the fields that lead to it. The first shows that no credits
// give no text at all, the third that only the first heading speaks of all tracks.
test.each<[string, Partial<TrackInfo>]>([
  ['', {}],
  ['All tracks composed by A, B', { composers: named('A', 'B') }],
  ['All tracks performed by A\nComposed by B', { mainPerformers: named('A'), composers: named('B') }],
  ['All tracks also performed by A', { mainPerformers: named('A'), isAlsoPerformedBy: true }],
  ['All tracks performed 1959', { date: '1959' }],
  [
    'All tracks performed 1959 at Home by E\nFeaturing A',
    { date: '1959', location: 'Home', ensembles: named('E'), mainPerformers: named('A') },
  ],
  ['Lyrics for all tracks by L', { lyricists: named('L') }],
])('what all tracks have in common is said once: %j', (text, fields) => {
  const runs = trackInfoRuns(s, infoOf(fields), { isOfAllTracks: true })
  // The runs are checked joined and also one by one, since the joined text cannot show which run a
  // blank belongs to.
  const texts = runs.map(run => ('text' in run ? run.text : ''))
  expect(texts.join('')).toBe(text)
  // In Arabic it would stand behind the name.
  expect(texts.filter(run => run.startsWith(' '))).toEqual([])
})

// The columns are the fields of the disc, the mode, the label and the subtitle. An untitled disc
// is labelled by year or number as the mode says; a titled one by its title, with number and year
// moving to the subtitle.
test.each([
  [{ year: 1991 }, 'years', '1991', undefined],
  [{ year: 1991 }, 'discs', 'Disc 2', undefined],
  [{ year: 1991, title: 'Ice' }, 'years', 'Ice', 'Disc 2 · 1991'],
  [{ title: 'Ice' }, 'years', 'Ice', 'Disc 2'],
] as const)('disc %j is labelled by %s as %s, %s', (fields, mode, text, subtitle) => {
  const [disc] = AlbumDiscs.parse({ discs: [{ mediaNumber: 2, ...fields }] }).discs
  const label = discThumbLabel(s, { mediaNumber: 2, disc }, mode)
  expect([label?.text, label?.card?.subtitle]).toEqual([text, subtitle])
})

/**
 * Returns only after the first settling, so a test can read the screen at once.
 */
async function givenScreen(core: SampleCore, view: ReactNode) {
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={view} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await settle()
  return screen
}

/**
 * Stores an album and its tracks, each titled with its own id unless the fields say otherwise. The
 * keys of `tracks` also set the order of the rows.
 */
async function givenAlbum(tracks: Record<string, object>) {
  const core = new SampleCore()
  await core.objects.storeObject('album', albumMetadata('album'))
  for (const [trackId, fields] of Object.entries(tracks))
    await core.objects.storeObject('track', trackMetadata(trackId, { title: trackId, ...fields }))
  // The row 'missing' has no stored track behind it. So each test with this album also covers a
  // row whose track is unknown, and the first one expects three lines for four rows.
  const rows = ['missing', ...Object.keys(tracks)].map(trackId =>
    TrackListingRow.parse({ trackId, credits: [], isCompositionInteresting: false }),
  )
  const info = AlbumInfoData.parse({ albumId: 'album', mainArtistsIds: [], genres: [] })
  return { core, page: { info, tracks: rows } }
}

test('an album plays on from a line, unless that one cannot be played', async () => {
  const { core, page } = await givenAlbum({ one: {}, gone: { isAvailableForPlayback: false }, three: {} })
  const played: string[][] = []
  // Replaces the player's method by one that notes the ids of the tracks it would play.
  core.player.playTracks = (_source, _action, _type, tracks) =>
    played.push(tracks.map(({ track }) => track.id))
  const screen = await givenScreen(core, <AlbumTracks albumId="album" page={page} tabletRows />)
  const rows = screen.allById('track_row')
  expect(rows.map(row => row.text)).toEqual(
    [/one/, /Unavailable.*gone/, /three/].map(text => expect.stringMatching(text)),
  )
  // Tapping the unavailable line plays nothing. Tapping the last one plays only 'three', so
  // playback runs from the tapped line onwards and not from the top of the album.
  await screen.tap(rows[1]!)
  expect(played).toEqual([])
  await screen.tap(rows[2]!)
  expect(played).toEqual([['three']])
  const buttons = screen.allById('track_row_play')
  expect(buttons.map(({ props }) => props.disabled)).toEqual([false, true, false])
})

test('the discs of an album have headers, and can be shown one by one', async () => {
  const { core, page } = await givenAlbum({
    one: { mediaNumber: 1, lengthSeconds: 120 },
    two: { mediaNumber: 2, isAvailableForPlayback: false },
  })
  // Starts undefined, as if the discs were not known yet, and then no headers are shown although
  // the tracks lie on two discs.
  const discs = new ValueNotifier<AlbumDiscs | undefined>(undefined)
  const screen = await givenScreen(core, <AlbumTracks albumId="album" page={page} discs={discs} />)
  expect(screen.has('album_disc_header')).toBe(false)
  discs.value = AlbumDiscs.parse({ discs: [{ mediaNumber: 1 }, { mediaNumber: 2, title: 'Ice' }] })
  await settle()
  // Disc 1 lasts 120 seconds and reads "2 min". The titled disc 2 leads with its title.
  const headers = screen.allById('album_disc_header')
  expect(headers.map(({ text }) => text)).toEqual(
    [/Disc 1.*1 track, 2 min/, /Ice.*Disc 2.*1 track/].map(text => expect.stringMatching(text)),
  )
  // The only track of disc 2 is unavailable, so there is nothing to play and its button is
  // disabled.
  expect(screen.allById('album_disc_play').map(({ props }) => props.disabled)).toEqual([false, true])
  // Opens the filter and picks disc 2, which leaves a single header.
  await screen.tap('album_disc_filter')
  await screen.tap('album_disc_filter_2')
  expect(screen.allById('album_disc_header')).toHaveLength(1)
})

const twoDiscs = AlbumDiscs.parse({ discs: [{ mediaNumber: 1 }, { mediaNumber: 2 }] })
const [onFirst, onSecond] = [{ mediaNumber: 1 }, { mediaNumber: 2 }]

test('tracks that are hidden or moved to another disc at the server are so in an open list', async () => {
  const { core, page } = await givenAlbum({ one: onFirst, two: onFirst, three: onFirst, four: onSecond })
  const shown = new ValueNotifier(page)
  const discs = new ValueNotifier(twoDiscs)
  // Reads the page through `useValue`, so a new value in `shown` renders the open list again
  // without mounting it anew.
  const Tracks = () => <AlbumTracks albumId="album" page={useValue(shown)} discs={discs} />
  const screen = await givenScreen(core, <Tracks />)
  expect(screen.text).toMatch(/Disc 1.*one.*two.*three.*Disc 2.*four/)
  // Two kinds of change are made: 'two' is hidden by a flag in its row, while 'three' moves
  // because its stored track gets another disc number.
  const tracks = page.tracks.map(row => ({ ...row, isTrackHidden: row.trackId === 'two' }))
  shown.value = { ...page, tracks }
  await core.objects.storeObject('track', trackMetadata('three', { title: 'three', ...onSecond }))
  await settle()
  // The moved track stands before 'four', as its row comes first on the page.
  expect(screen.text).toMatch(/Disc 1.*one.*Disc 2.*three.*four/)
  expect(screen.has('two')).toBe(false)
})

test('a work that goes on on the next disc is named there too', async () => {
  const composition = {
    compositionId: 'work',
    title: 'Symphony',
    composers: [],
    compositionStartDate: '18040000',
    compositionEndDate: '18080000',
  }
  // All three tracks share this performance, which is what makes them one work.
  const work = { performanceId: 'performance', composition }
  const { core, page } = await givenAlbum({
    one: { ...work, ...onFirst },
    two: { ...work, ...onFirst },
    three: { ...work, ...onSecond },
  })
  const tracks = page.tracks.map(row => ({ ...row, partName: row.trackId, isCompositionInteresting: true }))
  const discs = new ValueNotifier<AlbumDiscs | undefined>(undefined)
  const view = <AlbumTracks albumId="album" page={{ ...page, tracks }} discs={discs} />
  const screen = await givenScreen(core, view)
  // Without discs the work is one unbroken group with one heading. Once the discs are known, the
  // expected text has the heading again under disc 2, before 'three'.
  expect(screen.text.match(/Symphony/g)).toHaveLength(1)
  discs.value = twoDiscs
  await settle()
  expect(screen.text).toMatch(/Disc 1.*Symphony.*1804.*1808.*one.*two.*Disc 2.*Symphony.*three/)
})

test('a line of a playlist can be moved anywhere, and stays itself', () => {
  // The id 'a' occurs twice and no line has an id of its own, yet the four keys must differ.
  const items = ['a', 'b', 'a', 'c'].map(trackId => ({ trackId, playlistItemId: undefined }))
  // A target equal to the length of the list, here 5, moves the item to the very end. Moving index
  // 3 to 1 puts the 4 before the 2.
  expect(movedItem([1, 2, 3, 4, 5], 0, 5)).toEqual([2, 3, 4, 5, 1])
  expect(movedItem([1, 2, 3, 4, 5], 3, 1)).toEqual([1, 4, 2, 3, 5])
  expect(new Set(lineKeys(items)).size).toBe(4)
})

test('the picture of a disc reaches beyond the corner of the cover', () => {
  // The negative `right` makes the picture stick out by 8 beyond the edge. A size of zero or
  // infinity gives no place at all.
  expect(insetPlace(382, 482)).toEqual({ size: 64, right: -8, bottom: 42 })
  expect([insetPlace(0, 100), insetPlace(Infinity, Infinity)]).toEqual([undefined, undefined])
})
