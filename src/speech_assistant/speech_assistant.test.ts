/*
 * Speaks to a whole core with the demo library and checks what is offered, played and answered.
 * Most requests start as sentences given to the phone's simulated assistant: offered only tells
 * what would play, while say carries it out and returns the spoken reply. Requests that are easier
 * to state as data go straight through the method channel. Each test gets a freshly started core,
 * and the network and the overrides are put back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { understood } from '#platform/assistant/spoken_sentence.ts'
import { MethodChannel } from '#platform/channels/method_channel.ts'
import { phoneControl } from '#platform/phone.ts'
import { Bits } from '#src/bits/bits.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { Track } from '#src/library/objects/track.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { StationInfo } from '#src/records/live_radio.ts'
import { SpeechAssistantReportsModel } from './speech_assistant_reports_model.ts'

// What people say, to a phone with the demo library.

const phone = givenCore()
const { assistant } = phoneControl
/**
 * The other end of the messenger, so the tests call as the phone does and the application answers.
 */
const siri = new MethodChannel('tarn_siri_integration', phoneControl.messenger.otherEnd)
/**
 * The request must be a text: answerCall turns an object away with a TypeError and answers false.
 */
const playMedia = (request: object) => siri.invoke('onPlayMediaRequest', JSON.stringify(request))
let core: Core

beforeEach(async () => {
  core = await phone.startWithLibrary()
})
// One test ends without a network and another overrides a bit; neither may reach the next test.
afterEach(async () => {
  phoneControl.networkState.report('wifi')
  await Bits.clearAllOverrides()
})

const nothing = undefined
/**
 * The second entry is the title of what is offered, or undefined where nothing should be. In
 * release_years.ts, "from the 2010s" means 2010 to 2019 and "from the 80s" 1980 to 1989.
 */
const sentences: readonly [said: string, meant: string | undefined][] = [
  // Names as they are heard, remembered and spelled.
  ['play ring road by quiet kilometer', 'Ring Road'],
  ['play the net loft from Halden', 'The Net Loft'],
  ['play hay and feedback', 'Hay & Feedback'],
  ['play 7 rooms by mirella vasco', 'Seven Rooms'],
  ['play salt marsh radio', 'Saltmarsh Radio'],
  ['play after the last train', 'After the Last Tram'],
  ['play Eedris Okonyo Bell on Tarn Lumo', 'Idris Okonjo-Bell'],
  ['play Crab Disco', '🦀 Crab Disco 🪩'],
  ['play Ледоход', 'Ледоход'],
  ['play yuki tanamori', '棚森 ゆき'],
  ['could you play Ohio by Morning, please?', 'Ohio by Morning'],
  ['play Gate from the album The Garden', 'Gate'],
  ['play the anniversary edition of the net loft', 'The Net Loft'],
  // Several who play together.
  ['play Harbourside by Idris Okonjo-Bell and Lena Marrowby', 'Harbourside'],
  ['play Quiet Kilometre and Yuki Tanamori', 'The Lighthouse Keepers'],
  // Languages.
  ['spiele das neueste Album von Clara Vennholt', 'Clara Vennholt'],
  ['spiele Mozart auf Tarn Lumo ab', nothing],
  ['pon las tias', 'Las tías'],
  ['pon el último disco de Ximena Luzarra', 'Ximena Luzarra'],
  ['joue Clémence d’Aubrac', 'Clémence d’Aubrac'],
  // Works, which their parts are called by.
  ['play the Lausitz symphony', 'Symphony No. 4 in D minor, “Lausitz”, op. 31'],
  ['spiele den dritten Satz der Lausitz-Sinfonie', 'Symphony No. 4 in D minor, “Lausitz”, op. 31'],
  // Genres, moods and times.
  ['play some chamber music', 'Chamber Music'],
  ['play R and B', 'R&B'],
  ['play relaxing music', 'Ambient'],
  ['play jazz from the 2010s', 'Jazz'],
  ['play songs from the 80s', nothing],
  ['play hi-res albums', 'Everling: Late Piano Works'],
  // Of an artist: what somebody has only produced isn't theirs.
  ['play some music by Clara Vennholt', 'Clara Vennholt'],
  ['play my Clara Vennholt albums', 'Clara Vennholt'],
  ['play Clara Vennholt’s newest album', 'Clara Vennholt'],
  ['play the latest album by Saltmarsh Radio', 'Saltmarsh Radio'],
  ['play the first album by Clara Vennholt', 'Clara Vennholt'],
  ['play the latest album by Pip Annesley', 'Pip Annesley'],
  ['play the best of Clara Vennholt', 'Clara Vennholt'],
  ['play my favourite songs by Trio Halbmond', nothing],
  // Playlists.
  ['play table for 8', 'Table for Eight'],
  ['play my washing up playlist', 'Washing Up, Loudly'],
  // What there isn't.
  ['play Bohemian Rhapsody by Queen', nothing],
  ['play asdfghjkl', nothing],
  ['play the', nothing],
]

test('what is said is found', async () => {
  // Only listens; its calls are examined after the last sentence.
  const warning = vi.spyOn(Loggers.speechAssistant, 'warning')
  const found: [string, string | undefined][] = []
  for (const [said] of sentences) {
    const request = understood(said)
    // A sentence understood as something other than playing counts as no offer.
    const item = 'play' in request ? await assistant.offered(request.play) : undefined
    found.push([said, typeof item === 'object' ? item.title : item])
  }
  // Compared as a whole, so a failure shows every sentence that went wrong and not just the first.
  expect(found).toEqual(sentences)
  // That a list has nothing in it is an answer.
  expect(warning.mock.calls.join()).not.toContain('did not load')
})

test('a server that cannot narrow its lists has an artist’s favourites among the albums, and a genre’s radio', async () => {
  await Bits.setOverride('tarnmobile.focus.enabled.prod', false)
  const album = await core.objects.readObject('album', '47:1:the-garden', { fetchOnDemand: true })
  const tracks = await album!.getTracks()
  // The wish below is for favourites, so there has to be one, taken from the tracks in the
  // library.
  tracks.find(({ isInLibrary }) => isInLibrary)!.markAsFavorite()
  const favorites = { artistName: 'Clara Vennholt', reference: 'my', sortOrder: 'recommended' } as const
  expect(await assistant.offered({ mediaSearch: favorites })).toMatchObject({ title: 'Clara Vennholt' })
  const genre = { mediaName: 'jazz', reference: 'my' } as const
  expect(await assistant.offered({ mediaSearch: genre })).toMatchObject({ title: 'Jazz' })
})

test('what was found plays, and in a tunnel the downloads', async () => {
  const { playQueue } = core.transport
  const upcoming = () => playQueue.queue.upcoming.length
  // The current entry of the queue can hold several tracks, hence a list of titles.
  const playing = () => playQueue.queue.current?.tracks.map(({ track }) => track.state.title)
  const say = (sentence: string) => assistant.say(sentence)

  await say('play the third movement of the Lausitz symphony')
  expect(playing()).toEqual(['Symphony No. 4 in D minor, “Lausitz”, op. 31: III. Langsam'])
  expect(await say('play the Lausitz symphony')).toContain('Here’s Symphony No. 4')
  // Asking for the whole work still leaves an entry of one track, not all its movements.
  expect(playing(), 'the part that was found').toHaveLength(1)
  expect(playQueue.currentlyPlaying?.agent, 'as if it was chosen by hand').toBe('user')
  // Nothing has ended the music.
  expect(await say('play ring road next')).toBe('Here’s Ring Road by Quiet Kilometre.')
  await vi.waitFor(() => expect(playQueue.state).toBe('playing'))
  // The movement stays current and five tracks wait behind it.
  expect([playing()?.length, upcoming()]).toEqual([1, 5])
  // A radio can't wait in the queue.
  const more = { mediaType: 'music', reference: 'currentlyPlaying' }
  // Still five afterwards: the request for more of the same adds nothing to the queue.
  await playMedia({ playbackQueueLocation: 'next', mediaSearch: more })
  expect(upcoming()).toBe(5)

  await say('play Clara Vennholt’s newest album')
  expect(playQueue.currentlyPlaying?.track.state.album.title).toBe('The Garden')

  // One song of an artist's radio for ever is not what anybody means.
  expect(await say('play Clara Vennholt on repeat')).toBe('Here’s Clara Vennholt.')
  // The artist plays, but the wish to repeat is dropped.
  expect(playQueue.loopMode).toBe('off')

  await say('stop')
  // "Stop" only pauses, so the queue can still be resumed or replaced.
  await vi.waitFor(() => expect(playQueue.state).toBe('paused'))
  expect(await say('play On-Ramp')).toBe('Here’s On-Ramp by Quiet Kilometre.')
  expect(await say('resume')).toBe('OK.')
  // The first report belongs to the sentence said last, "resume", and names the track it resumed.
  const [report] = SpeechAssistantReportsModel.instance.reports
  expect(report).toMatchObject({ action: 'resumeCurrent', resultType: 'track' })
  expect(report?.selected).toContain('On-Ramp')
  const sunday = core.playlistManager.browsePlaylists().find(({ name }) => name === 'Sunday Breakfast')!
  // Taken before the sentence is said, as the playlist's own list grows with it.
  const count = sunday.items.length
  expect([await say('add this to Sunday Breakfast'), await say('I like this')]).toEqual(['OK.', 'OK.'])
  expect([sunday.items.length, playQueue.currentlyPlaying?.track.isFavorite]).toEqual([count + 1, true])
  // No playlist is close enough to that name, so the answer is a failure and not a guess.
  expect(await say('add this to my shopping list')).toBe('That didn’t work.')

  // A station plays over the queue: "this" is not the song before it.
  const streams = [{ streamId: 's', format: 'mp3', uri: 'http://radio/', isAvailable: true, isDefault: true }]
  const station = { stationId: 's', name: 'Radio' }
  core.transport.playRadioStream(StationInfo.parse({ station, streams }))
  expect([
    await say('add this to my library'),
    await say('I like this'),
    await say('more like this'),
  ]).toEqual(['That didn’t work.', 'That didn’t work.', 'I couldn’t find that.'])

  // Replaced on the prototype, so it holds for every Track, also those created later. It has to be
  // a function with its own "this" to see which track is asked.
  const isAvailable = vi.spyOn(Track.prototype, 'isAvailableForPlayback', 'get')
  isAvailable.mockImplementation(function (this: Track) {
    return this.state.album.title !== 'Neon Estuary'
  })
  const mediaItems = [{ identifier: 'album|47:1:neon-estuary' }]
  // The chosen album cannot play now, so the name in the search decides and its track plays.
  await playMedia({ mediaItems, mediaSearch: { mediaName: 'the garden' } })
  expect(playing()).toEqual(['Gate'])
  // A playlist of that name has nothing that could play.
  const silent = await core.objects.readObject('album', '47:1:neon-estuary')
  // createPlaylist gives an id, with which the playlist itself is fetched.
  const playlist = core.playlistManager.getPlaylist(core.playlistManager.createPlaylist('The Garden'))!
  // Holds nothing but tracks that the replaced getter calls unavailable.
  playlist.addItems((await silent!.getTracks()).map(({ id }) => id))
  expect(await say('play the garden')).toBe('Here’s The Garden by Clara Vennholt.')
  // From here the playlist's tracks can play again, and the same sentence finds it before the
  // album. The reply shows which one it was: only the album's names an artist.
  isAvailable.mockRestore()
  expect(await say('play the garden')).toBe('Here’s The Garden.')
  playlist.delete()

  // Only the server knows the tracks of a service's playlist, and is asked once.
  const getPlaylistTracks = vi.fn(async () => ({ data: await silent!.getTracks() }))
  // Takes the place of the server's method and counts its calls.
  Object.assign(core.api, { getPlaylistTracks })
  const ofService = { playlistId: 'far', name: 'From Afar', type: 'tidal', itemCount: 8 }
  // Stored with a count of eight but without items, so its tracks have to be asked for.
  core.store.box(PlaylistData).put(new PlaylistData(ofService))
  // The entries are evaluated in order, so the calls are counted after the sentence is done.
  expect([await say('play from afar'), getPlaylistTracks.mock.calls.length]).toEqual(['Here’s From Afar.', 1])

  const album = await core.objects.readObject('album', '47:1:ring-road')
  await album!.download()
  // The download must be complete before the network goes, or there would be nothing to play.
  await vi.waitFor(() => expect(album!.isDownloaded).toBe(true))
  phoneControl.networkState.report('none')
  // The core learns of the lost network with a delay; a sentence said earlier might still go to
  // the server.
  await vi.waitFor(() => expect(core.connectivity.isOnline).toBe(false))
  expect(await say('play quiet kilometer')).toBe('I couldn’t find that.')
  expect(await say('shuffle my downloads')).toBe('OK.')
  // Ring Road is the only album downloaded here, so any shuffled order starts with one of its
  // tracks.
  expect(playQueue.queue.current?.currentTrack?.track.state.album.title).toBe('Ring Road')
})

test('what was asked for last plays, though what was asked for before takes longer to find', async () => {
  const { arrivals } = phone.server
  // Counts the voice searches that have reached the server, whoever asked.
  const searches = () => arrivals.musicServer.filter(({ path }) => path === '/search/voice').length
  // The same race is run for a request through the channel and for a spoken sentence.
  const ways: ((name: string) => Promise<unknown>)[] = [
    mediaName => playMedia({ mediaSearch: { mediaName } }),
    name => assistant.say(`play ${name}`),
  ]
  for (const ask of ways) {
    // Applies once: the first search takes 1500 milliseconds longer, the second is answered at
    // once.
    phone.server.switch({ path: '/search/voice', times: 1, fault: { kind: 'delay', milliseconds: 1500 } })
    const before = searches()
    const first = ask('ring road')
    // The second question must wait for this, or the delay could hit its search instead.
    await vi.waitFor(() => expect(searches()).toBe(before + 1))
    // Both are finished before the check, so a late first answer has had its chance to replace the
    // second.
    await Promise.all([first, ask('the garden')])
    expect(core.transport.playQueue.currentlyPlaying?.track.state.album.title).toBe('The Garden')
    // Otherwise an album left from the first round could satisfy the check of the second.
    core.transport.clear('all')
  }
})
