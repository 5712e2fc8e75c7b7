/*
 * Checks what `playByName` adds to plain `playFromLibrary`: it breaks in where the other answers
 * 'busy', and it ends the radio session and rests before a radio starts. The core records the
 * commands it gets, and the test moves the clock through the rest.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { playFromLibrary } from '#src/library/kinds/play_from_library.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import type { Transport } from '#src/transport/transport.ts'
import { playByName } from './play_by_name.ts'

const app = givenTestApp()

test('another playlist is heard at once, and a radio when the one before has ended', async () => {
  await using core = new LibraryTestCore()
  const trackIds = Array.from({ length: 40 }, (_, index) => `t${index}`)
  for (const id of trackIds) await core.objects.storeObject('track', trackMetadata(id))
  const [first, second] = ['First', 'Second'].map(name => {
    const id = core.playlistManager.createPlaylist(name)
    core.playlistManager.getPlaylist(id)!.addItems(trackIds)
    return { kind: 'playlist', id } as const
  })
  const recorded = core.transport
  const tarnRadio = { endSession: () => core.played.push(['endSession']) }
  const transport = new Proxy(recorded, {
    get: (_, name) => (name === 'tarnRadio' ? tarnRadio : Reflect.get(recorded, name)),
  }) as Transport
  // This writes to the core itself, so `driver` and `core` are one object and share the record in
  // `played`.
  const driver = Object.assign(core, { transport })
  const commands = () => core.played.splice(0).map(([command]) => command)

  await playFromLibrary(core, first!)
  expect(await playFromLibrary(core, second!)).toBe('busy')
  // Empties the record, so that `played[0]` below comes from the second playlist.
  commands()
  const lines = core.playlistManager.getPlaylist(second!.id)!.items
  const start = { id: lines[30]!.playlistItemId }
  expect(await playByName(driver, { ...second!, start })).toBe('started')
  const tracks = core.played[0]!.find(Array.isArray) as { track: { id: string } }[]
  expect(tracks.map(({ track }) => track.id)).toEqual(trackIds.slice(30))
  commands()

  const radio = playByName(driver, { kind: 'genre', id: 'Jazz' })
  // One millisecond short of the 750 before a radio: the session has been ended, but nothing new
  // is sent yet.
  await app.time.advance(749)
  expect(commands()).toEqual(['endSession'])
  await app.time.advance(1)
  expect(await radio).toBe('started')
  expect(commands()).toEqual(['playGenreRadio'])
})
