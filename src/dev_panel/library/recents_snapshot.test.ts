/*
 * Checks the snapshot text from a store filled with made-up recents. One test goes through the
 * verdicts on whether a recent is listed as played, the other through the limits on size and the
 * hiding of secrets. Both build their core with the same helper and read the finished text as a
 * user would paste it.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { RecentData, type RecentJson } from '#src/database/recent_data.ts'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { recentsSnapshot } from './recents_snapshot.ts'

givenTestApp()

/** The first is the newest. */
function givenRecents(...recents: Partial<RecentJson>[]) {
  // Each recent is a second older than the one before, so the snapshot lists them in the order
  // given. A case's own fields are spread last and win over the defaults, as with the id
  // `deleted`.
  const core = new LibraryTestCore()
  const rows = recents.map((recent, index) =>
    RecentData.fromRecent({
      recentId: `${index}`,
      type: 'play',
      time: new Date(Date.UTC(2029, 0, 1) - index * 1000).toISOString(),
      count: 1,
      ...recent,
    }),
  )
  core.store.box(RecentData).putMany(rows)
  const { objects, profileManager, recentManager, store } = core
  const connectivity = { account: { userId: 'ada' }, isOnline: true }
  const profile = profileManager.selectedProfile
  // A function, so that a test can still store albums or delete recents before the snapshot is
  // taken.
  const snapshot = () =>
    recentsSnapshot({ connectivity, objects, profile, recentManager, store } as unknown as Core)
  return { core, snapshot }
}

test('a snapshot says of each recent whether it is listed as played, and why not', async () => {
  const album = (albumId: string) => ({ album: { albumId } })
  // The order counts, as the verdicts are compared with the rows by position. The first has no
  // text of its own and gets its label from the stored album. The last can't be parsed, so it has
  // no object type and is the one parse failure.
  const cases: [recent: Partial<RecentJson>, verdict: string][] = [
    [{ ...album('here'), text: null }, 'included · label="Blue"'],
    [{ track: { trackId: 't' }, ...album('here') }, 'included'],
    [{ playlist: { playlistId: 'p', name: 'Mine' } }, 'included'],
    [{ ...album('here'), profileId: 'you' }, 'excluded:profile_mismatch'],
    [{ type: 'search', text: 'ferry' }, 'excluded:type_not_played · label="ferry"'],
    [{ ...album('unwanted'), recentId: 'deleted' }, 'excluded:pending_delete'],
    [{ genre: { name: 'Jazz' } }, 'excluded:object_type_unsupported'],
    [album('unknown'), 'unknown:album_metadata_uncached'],
    [album('gone'), 'excluded:album_unavailable'],
    [{ track: { trackId: 't' } }, 'excluded:single_track'],
    [{ album: 'nonsense' }, 'excluded:object_type_unsupported'],
  ]
  const { core, snapshot } = givenRecents(...cases.map(([recent]) => recent))
  await using _ = core
  // Makes the album `gone` known but not playable, unlike `unknown`, which is never stored.
  core.unavailableLocations.add('nas')
  await core.objects.storeObject('album', albumMetadata('gone', { locationId: 'nas' }))
  await core.objects.storeObject('album', albumMetadata('here'))
  // The deletion is only pending, so the row stays in the store and must still be listed, with
  // that as the reason.
  const deleted = core.store.box(RecentData).query({ recentId: 'deleted' }).findFirst()!
  core.recentManager.deleteRecent(Recent.parse(deleted.recent))
  const lines = (await snapshot()).split('\n')
  // The dot before `played=` keeps out the line of explanation above the rows, which has the same
  // word.
  const rows = lines.filter(line => line.includes(' · played='))
  expect(rows.map(row => row.replace(/.* · played=/, ''))).toEqual(
    cases.map(([, verdict]) => expect.stringContaining(verdict)),
  )
  expect(lines).toContain('  parseFailures: 1')
  expect(lines).toContain('  typeBreakdown: {play: 10, search: 1}')
})

test('a snapshot has room on the clipboard, and no secrets', async () => {
  // Each `ü` takes two bytes, so a label has over 1000 bytes and fewer than 614 rows fit into 600
  // KB. A limit counted in characters would let through far too much.
  const text = `https://music.example/?token=secret ${'ü'.repeat(500)}`
  const { core, snapshot } = givenRecents(...Array.from({ length: 1100 }, () => ({ type: 'search', text })))
  await using _ = core
  const copied = await snapshot()
  expect(copied).not.toContain('secret')
  expect(copied).toContain('  truncated: true\n')
  const rows = copied.match(/ · played=/g)!.length
  // Counted from the 1000 rows that are read, not from the 1100 stored.
  expect(copied).toMatch(new RegExp(`\\(${1000 - rows} more rows truncated .*\\n\\nRECENTS SNAPSHOT END\\n$`))
  const bytes = Buffer.byteLength(copied)
  expect(bytes).toBeLessThan(600 * 1024 + 100)
  // The lower bound shows that the room is used up and the rows don't stop early.
  expect(bytes).toBeGreaterThan(590 * 1024)
})
