/*
 * Runs the calls of `API` against the server that `givenRealCloud` provides, so a request, its
 * path and the schema of its answer are tried together. The connection is made once for the file,
 * while each test gets its own `core` and `api` on top of it. Two tables cover the bulk: calls
 * must answer with filled data, and pages must bring a section under their own name. The remaining
 * tests switch a fault on in the server, move the app's clock or follow one radio session from
 * start to end.
 */
import { text } from 'node:stream/consumers'
import { filter, firstValueFrom, type Observable, toArray } from 'rxjs'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { JsonObject } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import type { Fault } from '#dev_server/http/switches.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { Logger } from '#src/logging/logger.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TarnRadioRejectFeedback } from '#src/preferences/radio_session_records.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import {
  AlbumBrowserSpec,
  CompositionBrowserSpec,
  TrackBrowserSpec,
} from '#src/server_answers/browser_specs.ts'
import { findPlaybackUris, StaticTarnMobileService } from '#src/server_answers/playback_addresses.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import { API } from './api.ts'
import { ApiTestCore } from './testing/api_core.ts'
import { askRealServer } from './testing/real_server.ts'

const app = givenTestApp()
const cloud = givenRealCloud()
/**
 * Made once in `beforeAll` and shared by the tests, so a test that needs a different connection
 * has to copy it rather than change it.
 */
let connectivity: Awaited<ReturnType<typeof askRealServer>>
let core: ApiTestCore
let api: API
let settings: BrowseSettings
beforeAll(async () => {
  connectivity = await askRealServer(cloud.server)
})
// The order matters in part: `api` is built on `core`, and the calls read `settings` and the
// selected profile only when they run.
beforeEach(() => {
  setEnvironment(cloud.server.environment)
  settings = di.get(PreferencesManager).browseSettings
  core = new ApiTestCore(connectivity)
  // With no profile selected, `api.profileId` would fall back to its placeholder instead of naming
  // a profile that this server holds.
  core.profileManager.selectedProfile = cloud.server.musicServer.userData.all.profiles.values[0]
  api = new API(core)
})

/** Objects of the server's library that have what the calls below ask for. */
const the = {
  // Getters put off the look at `cloud.server` until a test runs; the tables below are built while
  // the file loads, before the hooks have run.
  get library() {
    return cloud.server.musicServer.library
  },
  get album() {
    // The first match in the map's order, so repeated reads give the same album while the library
    // stays as it is. If nothing matches, the result is undefined and the test fails where it uses
    // it.
    return [...the.library.albums.values()].find(({ service }) => !service)!
  },
  get track() {
    return [...the.library.tracks.values()].find(({ hasLyrics }) => hasLyrics)!
  },
  get show() {
    return [...the.library.albums.values()].find(({ live }) => live)!
  },
  get composition() {
    // A work without tracks would leave the call for its recordings with an empty answer, which
    // `isFilled` rejects.
    return [...the.library.compositions.values()].find(({ trackIds }) => trackIds.length > 0)!
  },
  get composerId() {
    return the.composition.composerId
  },
  get artistId() {
    // Taken from the show, as `year` is, so that asking for this artist's shows in that year has
    // at least one show to find.
    return the.show.artistIds[0]!
  },
  get year() {
    // The date has to begin with a four-digit year: '1977-05-08' gives 1977.
    return Number(the.show.date.slice(0, 4))
  },
}
/**
 * The spread copies the spec's own fields into a plain object; `requireIsComplete` comes after it
 * so that it wins over a value the spec may have set.
 */
const ofTracks = () => ({ ...new TrackBrowserSpec(), requireIsComplete: true })
/**
 * The part of a voice request that doesn't depend on the library. The table adds `mediaName` when
 * the call runs, because the album's title isn't known while the file loads.
 */
const voice = { mediaType: 'album', genreNames: [], assistant: 'siri' } as const

type Call = () => Promise<ApiResponse<unknown>>

// Each row holds a function rather than a promise, since `api` and `settings` are assigned only
// just before each test. The asynchronous rows first open a page, or ask for a folder, to learn an
// id that the server itself has handed out.
test.each<[name: string, call: Call]>([
  ['the tracks of an album', () => api.getAlbumTracks(the.album.id, settings)],
  ['the tracks of a playlist', async () => api.getPlaylistTracks(await aPlaylist(), settings)],
  ['the tracks of a mix', async () => api.getMixTracks(await aMix(), settings)],
  ['the tracks of a folder', async () => api.getFolderTracks(settings, await aFolder(), undefined)],
  ['tracks', () => api.getTracks([the.track.id], settings)],
  ['the same tracks elsewhere', () => api.matchTracks('tidal', [the.track.id])],
  ['albums of an artist', () => api.browseAlbumsByArtist(the.artistId, new AlbumBrowserSpec())],
  ['albums with a work', () => api.browseAlbumsByComposition(the.composition.id, new AlbumBrowserSpec())],
  ['recordings of an artist', () => api.browseRecordingsByArtist(the.artistId, new TrackBrowserSpec())],
  ['recordings of a work', () => api.browseRecordingsByComposition(the.composition.id, ofTracks())],
  ['works', () => api.browseCompositionsByArtist(the.composerId, new CompositionBrowserSpec())],
  ['shows of an artist', () => api.browseShowsByArtist(the.artistId)],
  ['shows at a place', () => api.getShowsByVenueId(1)],
  ['shows with a song', () => api.getShowsBySongName(the.library.tracksOf(the.show)[0]!.title)],
  ['shows of a year', () => api.getShowsByArtistInYear(the.artistId, the.year)],
  ['who played in a year', () => api.getArtistsWithShowsInYear(the.year)],
  ['all albums under a heading', () => api.getTidalAlbumsViewAll(settings, 'top')],
  ['all tracks under a heading', () => api.getTidalTracksViewAll(settings, 'rising')],
  ['all playlists under a heading', () => api.getTidalPlaylists(settings, 'essential')],
  ['all mixes under a heading', () => api.getTidalMixes(settings, 'mixesForYou')],
  ['albums of a genre', () => api.getTidalGenreAlbums(settings, 'jazz')],
  ['tracks of a genre', () => api.getTidalGenreTracks(settings, 'jazz')],
  ['playlists of a genre', () => api.getTidalGenrePlaylists(settings, 'jazz')],
  ['Qobuz albums', () => api.getQobuzAlbumsViewAll(settings, 'qobuzissimes', ['1'])],
  ['Qobuz playlists', () => api.getQobuzPlaylistsViewAll(settings, 'moods', [])],
  ['Qobuz tracks', () => api.getQobuzTracksViewAll(settings)],
  ['KKBOX albums', () => api.getKKBoxAlbumsViewAll(settings)],
  ['KKBOX playlists', () => api.getKKBoxPlaylistsViewAll(settings, 'mood')],
  ['KKBOX tracks', () => api.getKKBoxTracksViewAll(settings)],
  ['labels', () => api.getAlbumBrowserFocusLabels({})],
  ['performers of albums', () => api.getAlbumBrowserFocusArtists('performers', {}, 'a')],
  ['countries of artists', () => api.getArtistBrowserFocusCountries({})],
  ['countries of composers', () => api.getComposerBrowserFocusCountries({})],
  ['places of birth', () => api.getComposerBrowserFocusBirthPlaces({})],
  ['places of death', () => api.getComposerBrowserFocusDeathPlaces({})],
  ['composers', () => api.getCompositionBrowserFocusComposers({})],
  ['forms', () => api.getCompositionBrowserFocusForms({})],
  ['instrumentations', () => api.getCompositionBrowserFocusInstrumentations({})],
  ['performers of tracks', () => api.getTrackBrowserFocusArtists('performers', {})],
  ['the focus of albums', () => api.getAlbumBrowserFocusData({})],
  ['the focus of artists', () => api.getArtistBrowserFocusData({})],
  ['the focus of composers', () => api.getComposerBrowserFocusData({})],
  ['the focus of compositions', () => api.getCompositionBrowserFocusData({})],
  ['the focus of tracks', () => api.getTrackBrowserFocusData({})],
  ['an album', () => api.getMetadataObject('album', the.album.id, settings)],
  ['a composition', () => api.getMetadataObject('composition', the.composition.id, settings)],
  ['how to play a track', () => api.getPlaybackInfo('cd', the.track.id)],
  ['how large an album is', () => api.getEstimatedDownloadSize('album', the.album.id, 'lossy')],
  ['how large albums are', () => api.getEstimatedDownloadSizesForAlbums([the.album.id])],
  ['lyrics', () => api.getLyricsForTrack(the.track.id)],
  ['timed lyrics', () => api.getLRCForTrack(the.track.id)],
  ['the folder of an album', () => api.getFolderLocationForAlbum(the.album.id)],
  ['the folder of a track', () => api.getFolderLocationForTrack(the.library.tracksOf(the.album)[0]!.id)],
  ['a station', async () => api.getStationInfo(await aStation())],
  ['what a voice asks for', () => api.voiceSearch({ ...voice, mediaName: the.album.title } as never)],
])('the server answers with %s', async (_, call) => {
  // The answer must consist of `data` alone; a failed call resolves to an object with `error` and
  // so doesn't match.
  expect(await call()).toEqual({ data: expect.toSatisfy(isFilled) })
})

/**
 * One truthy value at any depth is enough. `{ items: [], total: 0 }` isn't filled, because the
 * empty list has nothing to offer and 0 is falsy, while `{ items: [{ title: 'Blue' }], total: 0 }`
 * is.
 */
const isFilled = (data: unknown): boolean =>
  typeof data === 'object' && data !== null ? Object.values(data).some(isFilled) : !!data

/**
 * Waits for the first fragment of the given type and then lets go of the page. If the page ends
 * without such a section, `firstValueFrom` rejects, and the test that needed the id fails here.
 */
async function itemOf(page: Observable<ResponseFragment>, section: string): Promise<JsonObject> {
  const fragment = await firstValueFrom(page.pipe(filter(({ type }) => type === section)))
  // Takes the first entry of the section's first property, whatever that property is called: `{
  // mixes: [{ mixId: 'm' }] }` gives `{ mixId: 'm' }`. The list must therefore be the first
  // property and must not be empty.
  return Object.values(fragment.jsonData as Record<string, JsonObject[]>)[0]![0]!
}
const aMix = async () =>
  String((await itemOf(api.getTidalLandingPage(settings), 'page.tidallanding.mixes_for_you'))['mixId'])
const aStation = async () =>
  String((await itemOf(api.getSearchPage(settings), 'page.searchlanding.popular_stations'))['stationId'])
const aPlaylist = async () =>
  String((await itemOf(api.getHomePage(settings), 'page.home.tarn_editorial_playlists'))['playlistId'])

/**
 * Unwraps the answer for callers that need a plain location. A failure is thrown, so that the test
 * stops with the cause instead of going on with a missing folder.
 */
async function aFolder(): Promise<FolderContentLocation> {
  const answer = await api.getFolderLocationForAlbum(the.album.id)
  if (isFailure(answer)) throw answer.error
  return answer.data
}

test('a track that is played from a list can no longer be played when the connection has gone', async () => {
  const answer = await api.getAlbumTracks(the.album.id, settings)
  // A failed answer is treated as an empty list; `track` is then undefined and the next
  // expectation reports it.
  const [track] = 'data' in answer ? answer.data : []
  expect(track?.isAvailableForPlayback).toBe(true)
  // The same track object is read before and after, so the test passes only if availability
  // follows the core's cache and isn't fixed once the answer has been turned into objects.
  core.cache.updateAvailability(false)
  expect(track?.isAvailableForPlayback).toBe(false)
})

type Page = Observable<ResponseFragment>

// The first column is both the title and the middle part of the section types that are looked for.
// Two rows may share a name, as the plain and the focused album browser do, because both bring
// sections of the same kind.
test.each<[page: string, open: () => Page | Promise<Page>]>([
  ['home', () => api.getHomePage(settings)],
  ['album', () => api.getAlbumPage(the.album.id, settings)],
  ['artist', () => api.getArtistPage(the.artistId, settings)],
  ['composition', () => api.getCompositionPage(the.composition.id, settings)],
  ['genre', () => api.getGenrePage('Jazz', settings)],
  ['genrebrowser', () => api.getGenreBrowserPage(settings)],
  ['playlist', async () => api.getTarnEditorialPlaylistPage(await aPlaylist(), settings)],
  ['mix', async () => api.getMixPage(await aMix(), settings)],
  ['show', () => api.getShowPage(the.show.id, settings)],
  ['station', async () => api.getStationPage(await aStation())],
  ['stationbrowser', () => api.getStationBrowserPage(settings)],
  ['liveradio', () => api.getLiveRadioPage({})],
  ['folderbrowser', () => api.getFolderBrowserPage(settings)],
  ['folderdetails', async () => api.getFolderDetailsPage(settings, await aFolder(), undefined)],
  ['searchlanding', () => api.getSearchPage(settings)],
  ['instantsearch', () => api.getInstantSearchPage('a', settings)],
  ['search', () => api.search('a', settings)],
  ['albumbrowser', () => api.getAlbumBrowserPage(settings)],
  ['artistbrowser', () => api.getArtistBrowserPage(settings)],
  ['trackbrowser', () => api.getTrackBrowserPage(settings)],
  ['composerbrowser', () => api.getComposerBrowserPage(settings)],
  ['compositionbrowser', () => api.getCompositionBrowserPage(settings)],
  ['albumbrowser', () => api.getFocusedAlbumBrowserPage(settings, {})],
  ['trackbrowser', () => api.getFocusedTrackBrowserPage(settings, {})],
  ['tidallanding', () => api.getTidalLandingMoodPage(settings, undefined, 'focus')],
])('the server sends the page "%s"', async (page, open) => {
  // `toArray` gives its list only on completion, so the page must also come to an end. The inner
  // `await` accepts both rows that return a page directly and rows that first fetch an id.
  const fragments = await firstValueFrom((await open()).pipe(toArray()))
  // The dot after the name matters: without it, 'album' would also be satisfied by a section of
  // `page.albumbrowser.`. Fragments without a type are passed over.
  expect(fragments.some(({ type, isEmpty }) => type?.startsWith(`page.${page}.`) && !isEmpty)).toBe(true)
})

// The faults strike at successive stages: the status is refused, the body can't be parsed, or it
// parses but a track without its fields fails the schema.
test.each<[what: string, fault: Fault, name: string]>([
  ['another status', { kind: 'status', status: 503 }, 'ServerAnswerException'],
  ['no JSON', { kind: 'malformed' }, 'SyntaxError'],
  ['other JSON', { kind: 'json', value: { tracks: [{}] } }, 'ZodError'],
])('a call fails with the name of what went wrong: %s', async (_, fault, name) => {
  // The fault has to hold for both requests below, so it isn't limited with `times`.
  cloud.server.switch({ path: '/albums/:id/tracks', fault })
  expect(await api.getAlbumTracks(the.album.id, settings)).toEqual({
    error: expect.objectContaining({ name }),
  })
  // The two entry points report the same failure differently: `API` resolves to an object with
  // `error`, while this call rejects.
  await expect(StaticAPI.getAlbumTrackIds(the.album.id, settings, connectivity)).rejects.toMatchObject({
    name,
  })
})

test('nobody waits for long to learn how to play a track', async () => {
  cloud.server.switch({ path: '/playback/info/:id', fault: { kind: 'silence' } })
  // Not awaited yet, because the server stays silent and the call can only end once the clock
  // below has moved.
  const answer = api.getPlaybackInfo('cd', the.track.id)
  // The limit must lie within these five seconds of the app's clock; with a longer one the answer
  // would still be pending and the next line would hang.
  await app.time.advance(5000)
  expect(await answer).toHaveProperty('error')
  expect(await api.getMetadataObject('performance', 'p', settings)).toHaveProperty('error')
})

test('a file beside the music comes as it is', async () => {
  const { locationId } = await aFolder()
  // The file arrives as a stream, and `text` reads it to its end before the content is compared.
  expect(await text(await api.getFile('booklet 1.pdf', locationId))).toContain('The file booklet 1.pdf')
})

/**
 * A function, so that each test opens its own session, with the profile and settings that are
 * current at that moment.
 */
const startRadio = () =>
  api.tarnRadioSessionNew({
    zoneId: '',
    profileId: api.profileId,
    type: 'trackRadio',
    objectId: the.track.id,
    preplayTrackFromSeed: false,
    limitToLibrary: false,
    filterExplicitContent: false,
    browseSettings: settings,
  })

// The delay of 25 seconds stays just below the half minute, but is far above the five seconds
// within which a question about playback has to give up.
test('a server may think for half a minute about what a radio plays', async () => {
  cloud.server.switch({
    path: '/radio/session/new',
    times: 1,
    fault: { kind: 'delay', milliseconds: 25_000 },
  })
  const answer = startRadio()
  // The clock may move only after the request has arrived; otherwise the 25 seconds could pass
  // before the server has begun to hold its answer back.
  await vi.waitFor(() => expect(cloud.server.arrivals.musicServer.at(-1)?.path).toBe('/radio/session/new'))
  await app.time.advance(25_000)
  expect(await answer).toHaveProperty('data')
})

test('a radio gives tracks, takes feedback and ends', async () => {
  const trackIds = [the.track.id]
  const answer = await startRadio()
  // Arrays are compared by length as well, so this asks for exactly two items, the first of them
  // with exactly one track; the empty objects accept any content.
  expect(answer).toMatchObject({
    data: { items: [{ tracks: [{}] }, {}], description: { type: 'trackRadio' } },
  })
  // Starting a radio also leaves its track in the core's records, where other code can find it by
  // id.
  expect(core.repo.records.has(the.track.id)).toBe(true)
  const sessionId = ('data' in answer && answer.data.sessionId) || ''
  const next = { flushTrackIds: [], itemCount: 3, browseSettings: settings }
  // Three empty objects stand for the `itemCount` of 3: the number of items is checked, not what
  // is in them.
  expect(await api.tarnRadioSessionNext(sessionId, next)).toMatchObject({ data: { items: [{}, {}, {}] } })
  // Whatever the answer says, it is good.
  cloud.server.switch({ path: '/radio/session/:id/thumbsup', fault: { kind: 'malformed' } })
  // The array is built before the loop starts, so all five requests are under way at once and only
  // their results are awaited in turn. The first of them meets the damaged body set up above and
  // must still count as a success.
  for (const told of [
    api.tarnRadioSessionThumbsUp(sessionId, trackIds),
    api.tarnRadioSessionThumbsDown(sessionId, trackIds),
    api.tarnRadioSessionPickAnother(sessionId, trackIds),
    api.tarnRadioSessionNotifyPicked(sessionId, trackIds),
    api.tarnRadioSessionFeedback(sessionId, trackIds, TarnRadioRejectFeedback.NotNow),
  ])
    expect(await told).toEqual({ data: true })
  expect(await api.tarnRadioSessionEnd(sessionId)).toEqual({ data: true })
  // This has to follow the end of the session: the same request that gave three items before now
  // fails, and `isFinal` marks the failure as one that ends the radio.
  expect(await api.tarnRadioSessionNext(sessionId, next)).toMatchObject({ error: { isFinal: true } })
})

test('tracks are played and downloaded by way of the server', async () => {
  // The id is handed over as an asynchronous function, not as a value, to both ways of finding
  // addresses below.
  const mobileId = async () => 'phone'
  const found = await findPlaybackUris(connectivity, 'cd', the.track.id, { mobileId })
  expect(found).toEqual({ data: [expect.stringMatching(/^api:playback\/.*quality=cd/)] })
  const toDownload = { connectivity, mobileId, playbackTrackId: the.track.id, quality: 'lossy' } as const
  // The spy has to be in place before the download addresses are asked for, as the last line
  // logged by that call is examined afterwards.
  const log = vi.spyOn(Logger.named('TarnMobileService'), 'fine')
  expect(await StaticTarnMobileService.getDownloadUris(toDownload)).toEqual({
    data: [expect.stringMatching(/^api:playback\/.*quality=lossy&.*mode=download/)],
  })
  // What follows the path may let anybody have the file.
  expect(log.mock.lastCall).toEqual([expect.stringMatching(/^> api:playback\/[^?]+$/)])
  // A copy, so that the connection shared with the other tests keeps its `serverId`. Without that
  // id no address can be formed, and the result is an error rather than an exception.
  const unbound = { ...connectivity, serverId: undefined }
  expect(await findPlaybackUris(unbound, 'cd', the.track.id, { mobileId })).toHaveProperty('error')
})
