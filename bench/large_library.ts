import { idOf } from '#dev_server/library/library.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { startDevServer } from '#dev_server/start.ts'

// A server of its own process, with as many tracks as the first argument says, all of them marked, and as many further
// playlists as the second. It tells its parent how to sign in.

const [trackCount = 0, playlistCount = 0] = process.argv.slice(2).map(Number)
const coreId = 'large-library'
const server = await startDevServer({
  musicServers: [{ coreId, name: 'Large library', tracks: trackCount }],
})
const { cloud, environment, musicServer } = server
const profileId = profileIds.ada
// Without it no program may drive the application.
cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
const trackIds = [...musicServer.library.tracks.keys()]
for (const objectId of trackIds) {
  musicServer.userData.mark({ objectType: 'track', objectId, marker: 'library', profileId })
}
const rights = { canEdit: true, canDelete: true, isDownloadSupported: true }
const more = { curatedBy: null, coverImageUri: null, focusFilterBlob: null }
for (let number = 1; number <= playlistCount; number++) {
  // Of neighbours of many albums.
  const items = Array.from({ length: 30 }, (_, index) => ({
    playlistItemId: null,
    trackId: trackIds[(number * 49 + index * 7) % trackIds.length]!,
  }))
  musicServer.userData.setPlaylist({
    ...{ ...rights, ...more, profileId, items, type: 'tarn' },
    playlistId: idOf.playlist(`further-${number}`),
    name: `Evening ${number}`,
    parentId: idOf.playlistFolder('root'),
  })
}
const [{ userId, email, firstName, lastName }] = cloud.accounts.all as [(typeof cloud.accounts.all)[number]]
const { token, logoutToken } = cloud.accounts.logIn(userId)

const account = {
  ...{ userId, email, firstName, lastName, token, logoutToken },
  tokenExpiration: '2126-01-01T00:00:00.000Z',
  requiresTokenRefresh: false,
}
export interface LargeLibrary {
  readonly environment: typeof environment
  readonly account: typeof account
  readonly entry: ReturnType<typeof musicServer.discoveryEntry>
}
// However its parent ends.
process.once('disconnect', () => process.exit())
process.send?.({ environment, account, entry: musicServer.discoveryEntry() } satisfies LargeLibrary)
