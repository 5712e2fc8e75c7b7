/*
 * Exercises the playlist proxy, the two playlist text functions and the upload of bug reports. The
 * proxy and upload tests talk to one development server that the whole file shares, and switch on
 * faults for a path just before the call that is to meet them. Those faults are cleared after each
 * test, so one without a count lasts for the rest of its own test only.
 */
import { expect, test } from 'vitest'
import { concertAddress } from '#dev_server/cloud/content_network.ts'
import { ConnectivityBugReporting } from '#src/connectivity/services/bug_reporting.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { bestVariantOf, withWholeAddresses } from './hls_playlist.ts'
import { NugsProxy } from './nugs_proxy.ts'

const cloud = givenRealCloud()
const path = '/concerts/:id/master.m3u8'

function givenConcert() {
  const { library } = cloud.server.musicServer
  // Takes the first track whose album belongs to the service, so the library must hold at least
  // one; otherwise reading `track.id` below throws.
  const track = [...library.tracks.values()].find(
    ({ albumId }) => library.albums.get(albumId)?.service === 'Nugs',
  )!
  // The server makes its sound now, not while somebody waits for an answer.
  cloud.server.musicServer.audioOf(track.id, 'cd')
  return concertAddress(cloud.server.cloud, track.id)
}

test('the best variant comes with whole addresses, the token and the cookies', async () => {
  const address = givenConcert()
  const proxy = new NugsProxy()
  expect(proxy.isHls(address)).toBe(true)
  // The one fault hits the first fetch of the master playlist. The proxy asks again after its
  // pause and gets the playlist, so the call succeeds in spite of the 403.
  cloud.server.switch({ path, times: 1, fault: { kind: 'status', status: 403 } })
  const playlist = await proxy.getHlsPlaylist(address)
  const [cookies, token, first] = playlist.split('\n')
  expect(cookies).toMatch(/^#EXT-X-SESSION-COOKIES:concert=.+; region=eu$/)
  expect(token).toBe(`#EXT-X-HDNEA:hdnea=${new URL(address).searchParams.get('hdnea')}`)
  expect(first).toBe('#EXTM3U')
  const segments = playlist.split('\n').filter(line => line && !line.startsWith('#'))
  expect(segments.length).toBeGreaterThan(0)
  // The path with `high` shows which variant was taken, and the leading `https:` that relative
  // addresses were made whole.
  for (const segment of segments) expect(segment).toMatch(/^https:.*\/high\/\d+\.mp4$/)
})

test('a playlist that can not be had is a failure with its status, and without its token', async () => {
  const address = givenConcert()
  // Without `times` the fault also meets the second attempt, so the 403 reaches the caller.
  cloud.server.switch({ path, fault: { kind: 'status', status: 403 } })
  const failure = await new NugsProxy().getHlsPlaylist(address).catch(error => error)
  expect(failure).toMatchObject({ name: 'FailedToFetchNugsHlsPlaylistException', status: 403 })
  expect(failure.message).not.toContain('hdnea')
})

test('variants and addresses are read as players do', () => {
  const variant = (bandwidth: number, address: string) =>
    `#EXT-X-STREAM-INF:BANDWIDTH=${bandwidth}\n${address}`
  // Both `/b` and `c` have 12, and the first of them wins. The 99 is passed over because the line
  // after it starts with `#` and so is no address.
  const master = [variant(8, 'a'), variant(12, '/b'), variant(12, 'c'), variant(99, '#none')].join('\n')
  expect(bestVariantOf(master, 'https://h.example:1/x/m.m3u8?t=1')).toBe('https://h.example:1/b')
  // The key's address is resolved, but the one in `#EXT-X-MAP` stays as it is. The spaces around
  // `1.ts?a=b` go, and an address that is already whole comes out unchanged.
  const media = '#EXT-X-KEY:METHOD=AES-128,URI="k"\n#EXT-X-MAP:URI="m"\n 1.ts?a=b \nhttps://o.example/2.ts'
  expect(withWholeAddresses(media, 'https://h.example/x/m.m3u8?t=1').split('\n')).toEqual([
    '#EXT-X-KEY:METHOD=AES-128,URI="https://h.example/x/k"',
    '#EXT-X-MAP:URI="m"',
    'https://h.example/x/1.ts?a=b',
    'https://o.example/2.ts',
  ])
})

test('a report is uploaded, or stays for later', async () => {
  const reporting = new ConnectivityBugReporting(cloud.server.environment.BUG_REPORTING_SERVICE_BASE_URL)
  expect(await reporting.upload('/api/bugs', { message: 'it broke' })).toBe(true)
  expect(cloud.server.cloud.support.reports).toMatchObject([{ report: { message: 'it broke' } }])
  // A refused upload must give false, not throw.
  cloud.server.switch({ path: '/api/bugs', fault: { kind: 'status', status: 401 } })
  expect(await reporting.upload('/api/bugs', {})).toBe(false)
  reporting.close()
})
