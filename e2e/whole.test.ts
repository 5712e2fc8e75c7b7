/*
 * Takes one phone through a single long story: sign-in, an album, an outage, a hard restart, the
 * return of the servers, a radio station and a bug report. Sound is judged by recorded samples,
 * and what the server learned by its own records. Meanwhile `told` gathers texts that reach the
 * page, and at the end these, the phone's files, its console and the reports are searched for
 * secrets. The order matters throughout, as later checks rest on what was played and marked
 * before.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { beforeEach, expect, test } from 'vitest'
import { frequencyOf } from '#dev_server/library/synthesiser.ts'
import { forgetSound, heardSamples, longestSilence, prominence } from './heard_sound.ts'
import { PhoneVisit, password } from './phone_visit.ts'

// The whole application from the sign-in to the loudspeaker, and through a time without any server.
const visit = new PhoneVisit()
/** Every text that reached the page. */
const told: string[] = []

beforeEach(() => {
  const { values } = visit.server.cloud.bits
  // Logs at their finest hold the most, so the search for secrets at the end has the most to find.
  for (const sink of ['override', 'local_disk.level']) values.set(`tarnmobile.logging.${sink}`, 'FINEST')
  visit.page.on('websocket', socket =>
    socket.on('framereceived', ({ payload }) => {
      told.push(String(payload))
    }),
  )
  visit.page.on('response', async response => {
    const headers = response.headers()
    told.push(response.url(), JSON.stringify(headers))
    // A page that has been left has no answers any more.
    if (/text|json/.test(headers['content-type'] ?? '')) told.push(await response.text().catch(() => ''))
  })
})

const untilStationPlays = () =>
  expect
    .poll(() =>
      visit.phone.run(({ transport: { playQueue } }) => [playQueue.state, playQueue.isPlayingRadioStream]),
    )
    .toEqual(['playing', true])

async function goToLastSeconds(): Promise<void> {
  const place = await visit.phone.run(({ transport }) => {
    // Seven seconds before the end: after two more seconds the servers go, and about five of the
    // first track are left to play without them.
    const position = transport.currentTrackDuration - 7000
    transport.seek(position)
    return position
  })
  const position = () => visit.phone.run(({ transport }) => transport.currentTrackPosition)
  // Passing the place, and not just reaching it, shows that the track plays on after the seek.
  await expect.poll(position).toBeGreaterThan(place)
}

/** Returns what ends it. */
function beWithoutServers(): () => void {
  // The music server and the other paths are cut off separately, so what is returned has to undo
  // both.
  visit.server.musicServer.isAway = true
  const isBack = visit.server.switch({ path: '/*rest', fault: { kind: 'cut' } })
  return () => {
    visit.server.musicServer.isAway = false
    isBack()
  }
}

/** Where secrets that the phone was given can be read. */
function leaks(): string[] {
  // Secrets may lie under paths that begin with `secure`, so those are not searched.
  const isSecured = (path: string) => path.startsWith('secure')
  const files = readdirSync(visit.phone.home, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
    .filter(path => !isSecured(relative(visit.phone.home, path)))
  const { analytics, support, secrets } = visit.server.cloud
  const places: [string, Buffer][] = [
    ...files.map((path): [string, Buffer] => [path, readFileSync(path)]),
    ['the page', Buffer.from(told.join('\n'))],
    ['the console', Buffer.from(visit.phone.output)],
    ['reports', Buffer.from(JSON.stringify([analytics.events, support.reports]))],
  ]
  const forms = [...secrets.all, password].flatMap(secret => {
    // A secret of at least 16 bytes in hex is also looked for as raw bytes and as base64. The
    // padding is cut off, so that the form is found with and without it: 16 bytes give 24
    // characters, of which 22 are compared.
    const key = /^([0-9a-f]{2}){16,}$/.test(secret) ? Buffer.from(secret, 'hex') : undefined
    return key ? [secret, key, key.toString('base64').replace(/=+$/, '')] : [secret]
  })
  // Names of places are returned, not what was found, so a failing test does not print the secret
  // itself.
  return places.filter(([, content]) => forms.some(form => content.includes(form))).map(([place]) => place)
}

test('music goes on without the server, which hears of it after a restart; no secret is left anywhere', async () => {
  await visit.arrive()
  const [first, second, third, ...others] = await visit.playAlbum()
  await goToLastSeconds()
  // Earlier sound is dropped, so that the samples hold just the end of the first track and the
  // start of the second.
  await forgetSound(visit.page)
  await pause(2000)
  const comeBack = beWithoutServers()
  await visit.untilPlaying(second)
  await pause(3000)
  const sound = await heardSamples(visit.page)
  // At 44100 samples a second this allows less than 2205 silent ones, or 50 ms, also where the
  // tracks meet.
  expect(longestSilence(sound)).toBeLessThan(0.05 * 44_100)
  // The first second must have the pitch of the first track and the last second that of the
  // second; so the change of tracks lies within the samples.
  expect(prominence(sound.slice(0, 44_100), frequencyOf(first.pitch))).toBeGreaterThan(10)
  expect(prominence(sound.slice(-44_100), frequencyOf(second.pitch))).toBeGreaterThan(10)

  await visit.phone.run(
    async ({ objects }, id) => (await objects.readObject('track', id))?.markAsFavorite(),
    third.id,
  )
  // A killed process cannot store anything on its way out, so what is restored was written before.
  await visit.restart('SIGKILL')
  const restored = await visit.phone.run(async ({ transport, favoriteManager, profile }, id) => {
    await transport.queueRestored
    return [transport.getItemCount, favoriteManager.isFavorite(id), profile?.profileId] as const
  }, third.id)
  expect(restored.slice(0, 2)).toEqual([3 + others.length, true])

  const profileId = restored[2] ?? ''
  const { userData } = visit.server.musicServer
  const isMarked = () => userData.isMarked('favorite', third.id, profileId)
  // Checked before the servers return, so that the mark below can only have come from the
  // restarted phone.
  expect(isMarked()).toBe(false)
  comeBack()
  await expect.poll(isMarked).toBe(true)
  const playsOf = ({ id }: { id: string }) =>
    userData.plays.filter(play => play.trackId === id && play['contextType'] === 'album')
  // Matching a list also fixes its length: a play reported twice would fail.
  expect(playsOf(first)).toMatchObject([{ profileId, format: 'lossless' }])

  // What played when the phone went out is one play with what is heard of it now.
  await visit.phone.run(({ transport }) => transport.resume())
  await visit.untilPlaying(second)
  await visit.phone.run(({ transport }) => transport.next())
  await expect.poll(() => playsOf(second).length).toBe(1)

  // Its address is signed, and outlasts a restart.
  await visit.phone.run(async ({ api, transport }) => {
    const station = await api.getStationInfo('station-radio-alfama')
    if ('data' in station) transport.playRadioStream(station.data)
  })
  await untilStationPlays()
  // Writes the queue with the signed address of the station to the disk, where `leaks` will look.
  await visit.phone.run(({ transport }) => transport.playQueue.storeState())

  await visit.phone.run(({ bugReportingManager }) =>
    bugReportingManager.reportBug(new Date(), 'It went out', ''),
  )
  await expect.poll(() => visit.server.cloud.support.reports.length).toBe(1)
  // Once the phone has stopped, its files and its output no longer change during the search.
  await visit.phone.stop()
  // With no secrets to look for, the search would find nothing and prove nothing.
  expect(visit.server.cloud.secrets.all.size).toBeGreaterThan(10)
  expect(leaks()).toEqual([])
})
