import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { frequencyOf } from '#dev_server/library/synthesiser.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive, playAlbum, untilPlaying } from './first_steps.ts'
import { forgetSound, heardSamples, longestSilence, prominence, recordSound } from './heard_sound.ts'

// The whole application from the sign-in to the loudspeaker, and through a time without any server.
const password = 'seven herons by the quay'
const patience = { timeout: 30_000 }

let server: DevServer
let phone: DrivenPhone
let browser: Browser
let page: Page
/** Every text that reached the page. */
const told: string[] = []

beforeEach(async () => {
  const accounts = defaultSettings.accounts.map(account => ({ ...account, password }))
  server = await startDevServer({ accounts })
  const { values } = server.cloud.bits
  for (const sink of ['override', 'local_disk.level']) values.set(`tarnmobile.logging.${sink}`, 'FINEST')
  phone = new DrivenPhone(server)
  browser = await launchBrowser()
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.addInitScript(recordSound)
  page.on('websocket', socket =>
    socket.on('framereceived', ({ payload }) => {
      told.push(String(payload))
    }),
  )
  page.on('response', async response => {
    const headers = response.headers()
    told.push(response.url(), JSON.stringify(headers))
    // A page that has been left has no answers any more.
    if (/text|json/.test(headers['content-type'] ?? '')) told.push(await response.text().catch(() => ''))
  })
})
afterEach(async () => {
  await browser?.close()
  await phone?.discard()
  await server?.close()
})

const untilStationPlays = () =>
  expect
    .poll(
      () => phone.run(({ transport: { playQueue } }) => [playQueue.state, playQueue.isPlayingRadioStream]),
      patience,
    )
    .toEqual(['playing', true])

async function goToLastSeconds(): Promise<void> {
  const place = await phone.run(({ transport }) => {
    const position = transport.currentTrackDuration - 7000
    transport.seek(position)
    return position
  })
  const position = () => phone.run(({ transport }) => transport.currentTrackPosition)
  await expect.poll(position, patience).toBeGreaterThan(place)
}

/** Returns what ends it. */
function beWithoutServers(): () => void {
  server.musicServer.isAway = true
  const isBack = server.switch({ path: '/*rest', fault: { kind: 'cut' } })
  return () => {
    server.musicServer.isAway = false
    isBack()
  }
}

/** Where secrets that the phone was given can be read. */
function leaks(): string[] {
  const isSecured = (path: string) => path.startsWith('secure')
  const files = readdirSync(phone.home, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
    .filter(path => !isSecured(relative(phone.home, path)))
  const { analytics, support, secrets } = server.cloud
  const places: [string, Buffer][] = [
    ...files.map((path): [string, Buffer] => [path, readFileSync(path)]),
    ['the page', Buffer.from(told.join('\n'))],
    ['the console', Buffer.from(phone.output)],
    ['reports', Buffer.from(JSON.stringify([analytics.events, support.reports]))],
  ]
  const forms = [...secrets.all, password].flatMap(secret => {
    const key = /^([0-9a-f]{2}){16,}$/.test(secret) ? Buffer.from(secret, 'hex') : undefined
    return key ? [secret, key, key.toString('base64').replace(/=+$/, '')] : [secret]
  })
  return places.filter(([, content]) => forms.some(form => content.includes(form))).map(([place]) => place)
}

test('music goes on without the server, which hears of it after a restart; no secret is left anywhere', async () => {
  await arrive(page, phone, password)
  const [first, second, third, ...others] = (await playAlbum(phone, server)) as [Track, Track, Track]
  await untilPlaying(phone, first)
  await goToLastSeconds()
  await forgetSound(page)
  await pause(2000)
  const comeBack = beWithoutServers()
  await untilPlaying(phone, second)
  await pause(3000)
  const sound = await heardSamples(page)
  expect(longestSilence(sound)).toBeLessThan(0.05 * 44_100)
  expect(prominence(sound.slice(0, 44_100), frequencyOf(first.pitch))).toBeGreaterThan(10)
  expect(prominence(sound.slice(-44_100), frequencyOf(second.pitch))).toBeGreaterThan(10)

  await phone.run(
    async ({ objects }, id) => (await objects.readObject('track', id))?.markAsFavorite(),
    third.id,
  )
  await phone.stop('SIGKILL')
  await page.goto(await phone.start())
  await page.getByRole('tablist').last().waitFor()
  const restored = await phone.run(async ({ transport, favoriteManager, profile }, id) => {
    await transport.queueRestored
    return [transport.getItemCount, favoriteManager.isFavorite(id), profile?.profileId] as const
  }, third.id)
  expect(restored.slice(0, 2)).toEqual([3 + others.length, true])

  const profileId = restored[2] ?? ''
  const { userData } = server.musicServer
  const isMarked = () => userData.isMarked('favorite', third.id, profileId)
  expect(isMarked()).toBe(false)
  comeBack()
  await expect.poll(isMarked, patience).toBe(true)
  const playsOf = ({ id }: Track) =>
    userData.plays.filter(play => play.trackId === id && play['contextType'] === 'album')
  expect(playsOf(first)).toMatchObject([{ profileId, format: 'lossless' }])

  // What played when the phone went out is one play with what is heard of it now.
  await phone.run(({ transport }) => transport.resume())
  await untilPlaying(phone, second)
  await phone.run(({ transport }) => transport.next())
  await expect.poll(() => playsOf(second).length, patience).toBe(1)

  // Its address is signed, and outlasts a restart.
  await phone.run(async ({ api, transport }) => {
    const station = await api.getStationInfo('station-radio-alfama')
    if ('data' in station) transport.playRadioStream(station.data)
  })
  await untilStationPlays()
  await phone.run(({ transport }) => transport.playQueue.storeState())

  await phone.run(({ bugReportingManager }) => bugReportingManager.reportBug(new Date(), 'It went out', ''))
  await expect.poll(() => server.cloud.support.reports.length, patience).toBe(1)
  await phone.stop()
  expect(server.cloud.secrets.all.size).toBeGreaterThan(10)
  expect(leaks()).toEqual([])
}, 240_000)
