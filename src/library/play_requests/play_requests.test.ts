/*
 * Checks which tracks reach the transport once bans, source and hint are taken into account, and
 * which requests become recent. Both tests act on a `LibraryTestCore` and then read what it
 * gathered: `core.played` has the commands with their arguments, and the `PendingMutation` box has
 * the recents. Each case makes a core of its own, so bans don't carry over.
 */
import { expect, test } from 'vitest'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Album } from '#src/library/objects/album.ts'
import { Artist } from '#src/library/objects/artist.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import { PlayableMix } from '#src/library/objects/playable_mix.ts'
import { PlayableStation } from '#src/library/objects/playable_station.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { StationInfo } from '#src/records/live_radio.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { type PlayRequestContextHint, PlayRequestManager } from './play_request_manager.ts'

// For an album the hint `explicit` spares no banned track, since `allowedTracks` heeds that hint
// only where the source isn't an album with an id. A grouped hint lifts the ban on the album, but
// not on its tracks.
test.each<[string | undefined, PlayAction, PlayRequestContextHint | undefined, string[]]>([
  // source, action, hint → what plays of a good and a banned track
  [undefined, 'playNow', undefined, ['good']],
  [undefined, 'playNow', 'explicit', ['good', 'bad']],
  [undefined, 'addNext', 'leadingExplicit', ['good']],
  [undefined, 'startRadio', undefined, ['good', 'bad']],
  ['playlist', 'queue', undefined, ['good', 'bad']],
  ['folder_item', 'playNow', undefined, ['good']],
  ['album', 'playNow', undefined, ['good']],
  ['album', 'playNow', 'explicit', ['good']],
  ['banned album', 'playNow', undefined, []],
  ['banned album', 'playNow', 'explicitGrouped', ['good']],
  ['banned album', 'queue', 'leadingExplicitGrouped', ['good']],
])('tracks of %s, %s, %s: %j', async (source, action, hint, expected) => {
  await using core = new LibraryTestCore()
  core.banManager.pendingBanItem('me', 'bad')
  core.banManager.pendingBanItem('me', 'banned album')
  const tracks = ['good', 'bad'].map(id => ({ track: new Track(core, trackMetadata(id)) }))
  // The prefix goes from the type only: `banned album` stays the id, which is banned above, while
  // its type becomes `album`.
  const sourceObjectType = source?.replace('banned ', '')
  new PlayRequestManager(core).playTracks(action, tracks, {
    sourceObjectId: source,
    sourceObjectType,
    playRequestContextHint: hint,
  })
  // Even the row that expects no tracks has a command here, because `playTracks` calls the
  // transport with an empty list too.
  const [[command, sourceId, played, type, offered]] = core.played as [unknown[]]
  expect([command, sourceId, played, type]).toEqual([
    'playTracks',
    source,
    action,
    sourceObjectType ?? 'track',
  ])
  expect((offered as TrackWithSourcePlaylistItemId[]).map(({ track }) => track.id)).toEqual(expected)
})

test('what is played is recent, and what is queued is not', async () => {
  await using core = new LibraryTestCore()
  const track = new Track(core, trackMetadata('t'))
  const album = new Album(core, albumMetadata('a'))
  const artist = new Artist(core, ArtistMetadata.parse({ artistId: 'x', name: 'Bjork', nativeName: 'Björk' }))
  const stream = { streamId: 'x', format: 'Flac', uri: 'x', isAvailable: true, isDefault: true }
  // The same station twice, once with a stream and once without. The single `playRadioStream` and
  // the single station expected below mean that the silent one neither plays nor becomes recent.
  const [station, silent] = [[stream], []].map(streams =>
    StationInfo.parse({ station: { stationId: 's', name: 'FM' }, streams }),
  ) as [StationInfo, StationInfo]
  album.play('queue', [track])
  // The entry id is kept because exactly one track is given; with two, `play` would drop it.
  album.play('shuffle', [track], { sourcePlaylistItemId: 'entry', voiceAssistant: true })
  artist.playArtist()
  new PlayableGenre(core, { name: 'jazz', localizedName: 'Jazz', parentGenre: undefined }).startRadio()
  for (const info of [station, silent]) new PlayableStation(core, info).startLiveRadio(info)
  const mix = new PlayableMix(core, { mixId: 'm', descriptionType: 'ArtistMix' })
  mix.play('playNow', [track])
  // The throw comes before `recordPlay`, and the mix played above is of a type that
  // `RecentMutationObjectType` refuses, so neither shows up in the recents.
  expect(() => mix.startRadio()).toThrow("can't start radio on playableMix")
  expect(core.played.map(request => request.filter(word => typeof word === 'string').join(' '))).toEqual([
    'playTracks a queue album',
    'playTracks a shuffle album',
    'playArtist me x Björk',
    'playGenreRadio user me jazz',
    'playRadioStream',
    'playTracks m playNow playableMix',
  ])
  // For an album `mixId` is passed as undefined, which `toEqual` overlooks.
  expect(core.played[1]!.slice(-2)).toEqual([
    [{ track, sourcePlaylistItemId: 'entry' }],
    { playActionAgent: 'voiceAssistant' },
  ])
  const recents = core.store.box(PendingMutation).getAll()
  expect(
    recents.map(({ type, objectType, objectId, localizedName, extraData }) => [
      type,
      objectType,
      objectId,
      localizedName ?? extraData?.['name'],
    ]),
  ).toEqual([
    ['play', 'album', 'a', undefined],
    ['play', 'artist', 'x', 'Björk'],
    ['radio', 'genre', 'jazz', 'Jazz'],
    ['play', 'station', 's', 'FM'],
  ])
})
