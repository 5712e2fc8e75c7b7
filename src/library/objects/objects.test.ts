/*
 * Checks how albums, tracks and other library objects keep their state, tell their listeners and
 * find their tracks. A test changes the fields of its own TestCore, such as the unavailable
 * locations or the cached pages, and then looks at the object's getters or at the number of
 * notifications. Whether a track is downloaded is the one thing shared between tests, as a
 * variable that is reset after each. The tests of an album's tracks go from the server to the
 * cached page and then to the page cached for another profile.
 */
import { of } from 'rxjs'
import { afterEach, describe, expect, test, vi } from 'vitest'
import type { JsonObject } from '#common/json_records.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Profile } from '#src/database/profile.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { ArtistMetadata, CompositionMetadata } from '#src/records/metadata.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { Album } from './album.ts'
import { Artist } from './artist.ts'
import { Composition } from './composition.ts'
import { albumMetadata, TestCore, trackMetadata } from './testing/test_core.ts'
import { Track } from './track.ts'

/**
 * Kept outside the class because TestTrack is built with Track's own constructor arguments.
 * Without the reset, a row with a downloaded track would change the result of the rows after it.
 */
let isOnPhone = false
afterEach(() => {
  isOnPhone = false
})
/**
 * Replaces the lookup of downloads with the variable above, so the table below needs no download
 * records.
 */
class TestTrack extends Track {
  override get isDownloadedSync() {
    return isOnPhone
  }
}

/** How often its listeners were told. */
function countNews(object: Album | Track) {
  // An object and not a bare number, so the caller sees later increments. What happened before the
  // listener was added isn't counted.
  const news = { count: 0 }
  object.addListener(() => news.count++)
  return news
}

describe('availability', () => {
  test('an album comes back with its location', () => {
    const core = new TestCore()
    const album = new Album(core, albumMetadata('a', { locationId: 'nas' }))
    const news = countNews(album)
    core.unavailableLocations.add('nas')
    album.updateAvailability()
    expect(album.isAvailableForPlayback).toBe(false)
    core.unavailableLocations.clear()
    album.updateAvailability()
    // The repeated call finds nothing changed and must stay silent. The count is therefore 2: one
    // for the location going away and one for its return.
    album.updateAvailability()
    expect([album.isAvailableForPlayback, news.count]).toEqual([true, 2])
    // The location is there again at this point, so it is the metadata alone that makes the album
    // unavailable.
    album.loadMetadata(albumMetadata('a', { locationId: 'nas', isAvailableForPlayback: false }))
    album.updateAvailability()
    expect(album.isAvailableForPlayback).toBe(false)
  })

  // The counterpart of the last step above: the same flag in the metadata has no effect when there
  // is no locationId.
  test('an album without a location is there whatever its metadata says', () => {
    const album = new Album(new TestCore(), albumMetadata('a', { isAvailableForPlayback: false }))
    expect(album.isAvailableForPlayback).toBe(true)
  })

  // A download makes up for a missing network or location, as in the third and fifth rows. It
  // doesn't outweigh a refusal by the server, as the last row shows.
  test.each([
    // network, location there, on the phone, as the server says → can play
    [true, true, false, true, true],
    [true, false, false, true, false],
    [true, false, true, true, true],
    [false, true, false, true, false],
    [false, true, true, true, true],
    [true, true, true, false, false],
  ])('a track: network %s, location %s, on the phone %s, offered %s: %s', async (...given) => {
    const [hasConnectivity, isLocationThere, isDownloaded, isAvailableForPlayback, expected] = given
    const core = new TestCore()
    isOnPhone = isDownloaded
    if (!isLocationThere) core.unavailableLocations.add('nas')
    core.availabilityManager.hasConnectivity = hasConnectivity
    const track = new TestTrack(core, trackMetadata('t', { locationId: 'nas', isAvailableForPlayback }))
    expect(track.isAvailableForPlayback).toBe(expected)
    // The listener is added after construction and the same connectivity is passed in again, so
    // the result can't differ and nobody may be told.
    const news = countNews(track)
    track.updateAvailability(hasConnectivity)
    expect(news.count).toBe(0)
  })

  test('without a connection a track that nobody has downloaded can’t be played', () => {
    const core = new TestCore()
    core.availabilityManager.hasConnectivity = false
    expect(new Track(core, trackMetadata('t')).isAvailableForPlayback).toBe(false)
  })
})

describe('newer metadata', () => {
  test('keeps what it leaves out, except the picture of a disc', () => {
    const track = new Track(new TestCore(), trackMetadata('t', { partName: 'Allegro', discImageUri: 'disc' }))
    const news = countNews(track)
    // This metadata has neither partName nor discImageUri. The first keeps its old value, the
    // second is cleared, and the whole load counts as one notification.
    track.loadMetadata(trackMetadata('t', { title: 'River (live)' }))
    expect(track.state).toMatchObject({ title: 'River (live)', partName: 'Allegro', discImageUri: undefined })
    expect(news.count).toBe(1)
  })

  // The second metadata has neither showData nor albumType. The show is remembered, but the type
  // isn't kept as 'EP' and falls back to 'other'.
  test('an album stays a live show', () => {
    const album = new Album(new TestCore(), albumMetadata('a', { showData: {}, albumType: 'EP' }))
    album.loadMetadata(albumMetadata('a'))
    expect([album.isLiveShow, album.state.albumType]).toEqual([true, 'other'])
  })
})

test('an album whose date can not be read is there without it', () => {
  // The unreadable 'lately' must become undefined and not an invalid Date, which would still be
  // truthy.
  const dates = ['2026-01-02T03:04:05Z', 'lately'].map(
    importDate => new Album(new TestCore(), albumMetadata('a', { importDate })).state.importDate,
  )
  expect(dates).toEqual([new Date('2026-01-02T03:04:05Z'), undefined])
})

test('objects are equal by their ids, and described for logs', () => {
  const core = new TestCore()
  const composers = ['Lennon', 'McCartney'].map(name => ({ artistId: name, name }))
  const composition = new Composition(
    core,
    CompositionMetadata.parse({ compositionId: 'x', title: 'Help!', composers }),
  )
  const track = new Track(core, trackMetadata('x', { mediaNumber: 2, trackNumber: 1 }))
  // Equality goes by id and ignores the kind, so a composition equals a track with the id 'x', but
  // a plain record with that id doesn't. Disc 2 and track 1 give the ordering key 2001.
  expect([composition.equals(track), track.equals({ id: 'x' }), track.looseOrderingKey]).toEqual([
    true,
    false,
    2001,
  ])
  expect(`${composition}`).toBe('Composition[id=x, title=Help!, composers=Lennon / McCartney]')
  const artist = new Artist(core, ArtistMetadata.parse({ artistId: 'b', name: 'Bjork', nativeName: 'Björk' }))
  expect([artist.localizedName, artist.toObjectId()]).toEqual([
    'Björk',
    { objectId: 'b', objectType: 'artist' },
  ])
  // Taken away after the track was made, which shows that profileId is looked up on access and not
  // stored by the constructor.
  core.profileManager.selectedProfile = undefined
  expect(() => track.profileId).toThrow('No profile')
})

// Catalogue names are matched whatever their case, but the user's own files need exactly 'Local'.
// Each row names just the flags it is about.
test.each([
  ['TIDAL', { fromTidal: true, isLocal: false }],
  ['nugs', { fromNugs: true, isLocal: false }],
  ['Local', { fromTidal: false, isLocal: true }],
  ['local', { isLocal: false }],
  [undefined, { fromQobuz: false, isLocal: false }],
])('an album from %s', (contentSource, expected) =>
  expect(new Album(new TestCore(), albumMetadata('a', { contentSource }))).toMatchObject(expected),
)

describe("an album's tracks", () => {
  givenTestApp()

  // The page lists b, unknown and a, while the repository has metadata for a and b alone. The
  // expected result is b, a: the page's order is kept and an id without metadata is dropped.
  async function givenAlbum() {
    const core = new TestCore()
    const album = new Album(core, albumMetadata())
    const body = JSON.stringify({ tracks: [{ trackId: 'b' }, { trackId: 'unknown' }, { trackId: 'a' }] })
    const headers = { 'x-tarnhaus-fragment-type': ['page.album.tracks'] }
    const section = new ResponseFragment({}, { headers, body: new TextEncoder().encode(body) })
    // The page arrives in two steps, an initial fragment and then the section with the tracks, so
    // a reader that stops at the first finds none.
    core.api.getAlbumPage = () => of(ResponseFragment.initial, section)
    for (const id of ['a', 'b']) await core.repo.putMetadataObject('track', trackMetadata(id))
    return { core, album }
  }

  test('come from the server', async () => {
    const { core, album } = await givenAlbum()
    const tracks = [new Track(core, trackMetadata())]
    core.connectivity.status = 'available'
    core.api.getAlbumTracks = async () => ({ data: tracks })
    expect(await album.getTracks()).toBe(tracks)
  })

  test("or, when that can't be asked, from the album's page on the phone", async () => {
    const { core, album } = await givenAlbum()
    await expect(album.getTracks()).rejects.toThrow('')
    // The fallback has been asked for but no page is cached yet, so the caller learns that the
    // server can't be reached.
    await expect(album.getTracks({ useCacheAsFallback: true })).rejects.toMatchObject({
      name: 'ServerUnreachableException',
    })
    core.cachedPages.add('/pages/album')
    // Either option is enough to reach the cached page: a time limit, or the explicit wish for a
    // fallback.
    const found = [
      await album.getTracks({ timeout: 10 }),
      await album.getTracks({ useCacheAsFallback: true }),
    ]
    expect(found.map(tracks => tracks.map(({ id }) => id))).toEqual([
      ['b', 'a'],
      ['b', 'a'],
    ])
    // A cached page that ends without a track section is an error, not an album with no tracks.
    core.api.getAlbumPage = () => of(ResponseFragment.initial)
    await expect(album.getTracks({ timeout: 10 })).rejects.toThrow('cached album page')
  })

  test('or from the page as another profile has seen it', async () => {
    const { core, album } = await givenAlbum()
    using temporary = temporaryStore()
    // Other profiles are looked up in the store, so this test needs a real one with a Profile in
    // it. It is disposed of when the test ends.
    vi.spyOn(core, 'store', 'get').mockReturnValue(temporary.store)
    core.store.box(Profile).put(new Profile({ profileId: 'other', name: 'Other' }))
    // Denies the page for the selected profile, so the search has to go on to the stored one.
    core.pageCache.isCached = (_path: string, { profileId }: JsonObject = {}) => profileId === 'other'
    const getPage = vi.spyOn(core.api, 'getAlbumPage')
    expect(await album.getTracks({ useCacheAsFallback: true })).toHaveLength(2)
    // The profile id is the last argument of the page request, and it must be that of the profile
    // whose page was found.
    expect(getPage.mock.lastCall?.at(-1)).toBe('other')
  })
})
