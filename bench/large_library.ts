import { profileIds } from '#dev_server/music_server/user_data.ts'
import { startDevServer } from '#dev_server/start.ts'

// A server of its own process, with as many tracks as the first argument says, all of them marked. It tells its parent
// how to sign in.

const coreId = 'large-library'
const server = await startDevServer({
  musicServers: [{ coreId, name: 'Large library', tracks: Number(process.argv[2]) }],
})
const { cloud, environment, musicServer } = server
for (const objectId of musicServer.library.tracks.keys()) {
  musicServer.userData.mark({ objectType: 'track', objectId, marker: 'library', profileId: profileIds.ada })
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
process.send?.({ environment, account, entry: musicServer.discoveryEntry() } satisfies LargeLibrary)
