/*
 * Plays music from a running development server as a phone and a player would, and checks the
 * sound, the stations, the seeking and the signatures. The tests share one server and one signed
 * address, which the phone has to sign in for before the cloud hands it out.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Track } from '../library/library.ts'
import { frequencyOf } from '../library/synthesiser.ts'
import { type DevServer, startDevServer } from '../start.ts'
import { TestPhone } from '../testing/test_phone.ts'

let server: DevServer
let phone: TestPhone
let track: Track
let address: string

beforeAll(async () => {
  server = await startDevServer()
  phone = new TestPhone(server)
  await phone.signIn()
  const { albums, tracks } = server.musicServer.library
  // A Wav file holds plain samples, which the pitch test reads without a decoder.
  track = [...tracks.values()].find(
    ({ albumId, seconds }) => albums.get(albumId)?.format === 'Wav' && seconds < 120,
  ) as Track
  const { coreId } = server.musicServer
  const answer = await phone.cloud('POST', `/2/lumo/${coreId}/playbackuri`, {
    mobileId: 'test-phone',
    trackId: track.id,
    quality: 'original',
    deviceTakeover: 'ask',
  })
  const { playbackUris } = (await answer.json()) as { playbackUris: string[] }
  address = playbackUris[0]!.replace('api:', server.cloud.addresses.endpoints[0] as string)
})
afterAll(() => server.close())

/** How strongly a tone sounds in these samples. */
function strengthOf(samples: Int16Array, frequency: number): number {
  // Sums the samples against a cosine and a sine of the tone. With both, the result doesn't depend
  // on where in its swing the tone begins.
  let [real, imaginary] = [0, 0]
  samples.forEach((sample, index) => {
    const angle = (2 * Math.PI * frequency * index) / 44100
    real += sample * Math.cos(angle)
    imaginary += sample * Math.sin(angle)
  })
  return Math.hypot(real, imaginary) / samples.length
}

test('a track sounds at its own pitch', async () => {
  const file = await (await fetch(address)).bytes()
  // A second is 44100 pairs of two 16-bit samples, 4 bytes a pair. The header is far too short to
  // matter at this precision.
  expect(file.length / (44100 * 4)).toBeCloseTo(track.seconds, 0)
  // Seconds 5 to 7, after the 44 bytes of the header. `slice` copies, so `buffer` holds just this
  // part; that of a `subarray` would be the whole file.
  const stereo = new Int16Array(file.slice(44 + 44100 * 4 * 5, 44 + 44100 * 4 * 7).buffer)
  const samples = stereo.filter((_, index) => index % 2 === 0)
  const own = strengthOf(samples, frequencyOf(track.pitch))
  for (const step of [-2, -1, 1, 2]) {
    expect(own).toBeGreaterThan(10 * strengthOf(samples, frequencyOf(track.pitch + step)))
  }
})

test('a station plays one song after the other, at the address that is signed', async () => {
  // Short songs let several pass quickly. This changes the shared library, so tests that need the
  // real lengths must run earlier.
  for (const song of server.musicServer.library.tracks.values())
    if (song.artistIds.some(id => id.endsWith(':mirela-vasko'))) song.seconds = 2
  type Info = { streams: { uri: string }[] }
  const info = await phone.open<Info>(await phone.server('GET', '/stations/station-radio-alfama'))
  const live = info.streams[0]!.uri.replace('api:', server.cloud.addresses.endpoints[0] as string)
  expect((await fetch(live.replace(/signature=\w/, 'signature=-'))).status).toBe(403)
  let heard = ''
  for await (const chunk of (await fetch(live)).body!) {
    // One character for each byte, so a mark that is cut between two chunks is whole again once
    // they are joined.
    heard += Buffer.from(chunk).toString('latin1')
    // Each begins like a file.
    if (heard.split('fLaC').length > 3) break
  }
  // Three marks split the text into four parts, so more than 3 means at least three songs.
  expect(heard.split('fLaC').length).toBeGreaterThan(3)
})

test('players seek by ranges, and only signed addresses play', async () => {
  // Both ends of a range are included: 44 to 143 is 100 bytes.
  const part = await fetch(address, { headers: { range: 'bytes=44-143' } })
  expect([part.status, part.headers.get('content-length')]).toEqual([206, '100'])
  expect((await fetch(address, { headers: { range: 'bytes=999999999-' } })).status).toBe(416)
  expect((await fetch(address.replace(/signature=\w/, 'signature=-'))).status).toBe(403)
})
