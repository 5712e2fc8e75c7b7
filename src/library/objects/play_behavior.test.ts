/*
 * Checks what the menus offer and what is asked of the player once an action is chosen. The play
 * methods of albums, tracks and playlists are replaced with recorders that write to one array. The
 * play helper starts an action, lets the pending work settle and empties that array, so each
 * expectation sees just what its own action caused. Mixes are plain records without such methods,
 * so they are checked by what reaches the transport.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, type EventHandler } from '#src/events/event_bus.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { FolderItem } from '#src/records/folder_records.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { Album } from './album.ts'
import { Folder } from './folder.ts'
import { PlayBehavior, type PlayBehaviorOptions } from './play_behavior.ts'
import { albumMetadata, TestCore, trackMetadata } from './testing/test_core.ts'
import { Track } from './track.ts'

givenTestApp()

/** Writes down what it is asked to play, and how. */
function recording<T extends { readonly id?: string; readonly objectId: string }>(
  object: T,
  requests: unknown[],
): T {
  // Each note starts with the object's id, because several objects write to the same array.
  const note =
    (operation: string) =>
    (...given: unknown[]) =>
      requests.push([object.objectId, operation, ...given])
  // The recorders become own properties that hide the class's methods. The object itself stays the
  // same, so a Track still passes the instanceof check by which PlayBehavior takes it as its own
  // track list.
  return Object.assign(object, {
    startRadio: note('radio'),
    playAll: note('playAll'),
    // Writes object, action, track ids and playlist entry in one flat row, leaving out a missing
    // entry. Track a played alone gives 'a', 'playNow', 'a', where the first is the object asked
    // and the last is what it plays.
    play: (
      action: PlayAction,
      tracks: readonly Track[],
      { sourcePlaylistItemId }: PlayBehaviorOptions = {},
    ) =>
      requests.push(
        [object.objectId, action, ...tracks.map(({ id }) => id), sourcePlaylistItemId].filter(Boolean),
      ),
  })
}

function givenObjects() {
  const core = new TestCore()
  const requests: unknown[] = []
  const album = recording(new Album(core, albumMetadata()), requests)
  const [a, b] = ['a', 'b'].map(id => recording(new Track(core, trackMetadata(id)), requests)) as [
    Track,
    Track,
  ]
  // The behaviour answers true at once, even for an action it ignores, so the answer proves
  // nothing about playback. What counts is what has been written down after settling, and splice
  // empties the array for the next call.
  const play = async (behavior: PlayBehavior, action: PlayAction, context = { mounted: true }) => {
    expect(behavior.play(context, action)).toBe(true)
    await settle()
    return requests.splice(0)
  }
  return { core, album, a, b, requests, play }
}

test('offers what the user has chosen, as far as it goes', () => {
  const { core, album, a, b } = givenObjects()
  const options = (
    ...given: ConstructorParameters<typeof PlayBehavior> extends [unknown, ...infer Rest] ? Rest : never
  ) => new PlayBehavior(core, ...given).getPlayActionOptions()
  expect(options(album)).toEqual(['playNow', 'addNext', 'queue', 'startRadio'])
  expect(options(new Album(core, albumMetadata('show', { showData: {} })))).not.toContain('startRadio')
  expect(options(a)).toContain('startRadio')
  // Two tracks have no single track to base a radio on, so the option goes, though the target is
  // still a track.
  expect(options(a, { tracks: [a, b] })).not.toContain('startRadio')
  expect(options(new Track(core, trackMetadata('gone', { isAvailableForPlayback: false })))).toEqual([])
  expect(options({ mixId: 'm', descriptionType: 'ArtistMix' })).toEqual([
    'playNow',
    'shuffle',
    'addNext',
    'queue',
  ])
  expect(options({ stationId: 's', name: 'FM' })).toEqual(['startRadio'])
  // A bare list has no target of its own, so its menu is empty. It can still be played, as the
  // next test shows.
  expect(PlayBehavior.fromTracks(core, [a]).getPlayActionOptions()).toEqual([])
})

test('a track plays by itself or in what holds it', async () => {
  const { core, album, a, b, play } = givenObjects()
  expect(await play(new PlayBehavior(core, a), 'playNow')).toEqual([['a', 'playNow', 'a']])
  // Shuffling isn't accepted for a track, so the request is dropped silently and not reported as
  // an error.
  expect(await play(new PlayBehavior(core, a), 'shuffle')).toEqual([])
  // The first track of a list stands for the whole: b is asked to play both b and a. An empty list
  // has no such track, so nothing happens.
  expect(await play(PlayBehavior.fromTracks(core, [b, a]), 'queue')).toEqual([['b', 'queue', 'b', 'a']])
  expect(await play(PlayBehavior.fromTracks(core, []), 'queue')).toEqual([])
  const row = new PlayBehavior(core, a, {
    tracks: [a, b],
    playableContainer: album,
    sourcePlaylistItemId: 'entry',
  })
  // The album is asked instead of the track, and playFromHere reaches it as playNow. The chosen
  // track is the first here, so both follow, together with the playlist entry.
  expect(await play(row, 'playFromHere')).toEqual([['album', 'playNow', 'a', 'b', 'entry']])
})

test("an album's tracks are fetched, and the screen hears when they can't be", async () => {
  const { core, album, a, play } = givenObjects()
  const events: string[] = []
  const listener: EventHandler = ({ type }) => events.push(type)
  bus.addEventHandler('playback.trackRequest', listener)
  // With no connection the fetch fails, but the album is still asked to play an empty list, hence
  // a row without track ids. The failure event comes on top of that.
  expect(await play(new PlayBehavior(core, album), 'addNext')).toEqual([['album', 'addNext']])
  expect(events).toEqual(['playback.trackRequest.failure'])
  // The bus is shared by the module, so a handler left behind would go on listening in later
  // tests.
  bus.removeEventHandler('playback.trackRequest', listener)

  core.connectivity.status = 'available'
  core.api.getAlbumTracks = async () => ({ data: [a] })
  expect(await play(new PlayBehavior(core, album), 'addNext')).toEqual([['album', 'addNext', 'a']])
  // Radio is asked of the album directly, and no track ids are handed over.
  expect(await play(new PlayBehavior(core, album), 'startRadio')).toEqual([['album', 'radio']])
})

test('what is chosen last plays, though the tracks of something else come later', async () => {
  const { core, album, a, b, play, requests } = givenObjects()
  core.connectivity.status = 'available'
  // Holds the server's answer back until the test releases it, so that the second choice is made
  // while the first is still waiting.
  const tracks = Promise.withResolvers<{ data: Track[] }>()
  core.api.getAlbumTracks = () => tracks.promise
  expect(await play(new PlayBehavior(core, album), 'playNow')).toEqual([])
  expect(await play(new PlayBehavior(core, b), 'playNow')).toEqual([['b', 'playNow', 'b']])
  // The album's tracks arrive after b has started. They must be dropped, or the older choice would
  // replace the newer one.
  tracks.resolve({ data: [a] })
  await settle()
  expect(requests).toEqual([])
})

test('the server shuffles a folder, which plays only while its page is there', async () => {
  const { core, a, b, play } = givenObjects()
  const asked: unknown[] = []
  core.api.getFolderTracks = async (_, { relativePath }, textFilter, options) => {
    asked.push([relativePath, textFilter, options])
    return { data: [b, a] }
  }
  const item = FolderItem.parse({
    contentLocation: { locationId: 'nas', relativePath: 'jazz' },
    type: 'folder',
  })
  const folder = new PlayBehavior(core, new Folder(item), { textFilter: 'blue' })
  // The server is asked to shuffle and answers b, a. That order is kept, and the first track is
  // asked to play the list.
  expect(await play(folder, 'shuffle')).toEqual([['b', 'shuffle', 'b', 'a']])
  // The view is gone, so the answer is thrown away. The request itself is still made, which is why
  // there are two entries below.
  expect(await play(folder, 'playNow', { mounted: false })).toEqual([])
  expect(asked).toEqual([
    ['jazz', 'blue', { shuffle: true }],
    ['jazz', 'blue', { shuffle: false }],
  ])
})

test('a mix goes to the transport as one', async () => {
  const { core, a, play } = givenObjects()
  core.api.getMixTracks = async () => ({ data: [a] })
  await play(new PlayBehavior(core, { mixId: 'm', descriptionType: 'ArtistMix' }), 'playNow')
  // The mix's id is passed both as the source and in the options. Its track has no playlist entry,
  // so it is wrapped alone.
  expect(core.played).toEqual([
    ['playTracks', 'm', 'playNow', 'playableMix', [{ track: a }], { mixId: 'm', playActionAgent: 'user' }],
  ])
})

test('a playlist plays by its items, or by the tracks that the server gives', async () => {
  const { core, a, requests, play } = givenObjects()
  const playlist = (trackIds: string[], tracks: Track[]) =>
    recording(
      {
        objectId: 'list',
        objectType: 'playlist',
        items: trackIds.map(trackId => ({ trackId })),
        // Consulted when there are no items. With x and y as items, playAll gets their ids without
        // this call, and if both are empty nothing is requested.
        getTracks: async () => tracks,
      } as unknown as Playlist,
      requests,
    )
  const played = await play(new PlayBehavior(core, playlist(['x', 'y'], [])), 'shuffle')
  expect(played).toEqual([
    ['list', 'playAll', 'shuffle', ['x', 'y'], [{ trackId: 'x' }, { trackId: 'y' }], expect.anything()],
  ])
  expect(await play(new PlayBehavior(core, playlist([], [a])), 'queue')).toEqual([['list', 'queue', 'a']])
  expect(await play(new PlayBehavior(core, playlist([], [])), 'queue')).toEqual([])
})

test('a tag has nothing to play', () => {
  const tag = { objectType: 'tag' } as Album & { objectType: never }
  // A kind that can't be played throws straight from the call, unlike a failed fetch, which is
  // dealt with after play has returned true.
  expect(() => new PlayBehavior(new TestCore(), tag).play({ mounted: true }, 'playNow')).toThrow(
    'cannot play type ModelObjectType.tag',
  )
})

test('marks of a folder name its place alone', async () => {
  const core = new TestCore()
  // Marking a folder must work without a selected profile, so reading profileId on the way would
  // break it.
  core.profileManager.selectedProfile = undefined
  const contentLocation = { locationId: 'nas', relativePath: 'jazz' }
  const folder = new Folder(FolderItem.parse({ contentLocation, type: 'folder' }))
  await Folder.markAsFavorite(core, folder)
  // The folder's own id joins location and path into 'nas/jazz'. The mutation leaves the object
  // and profile fields blank and identifies the folder by its contentLocation.
  expect([folder.objectId, core.mutations]).toMatchObject([
    'nas/jazz',
    [{ objectId: '', objectType: '', profileId: '', contentLocation, mutationType: 'favoriteFolder' }],
  ])
})
