/*
 * Plays files and streams through the playback engine into a browser page, records the samples
 * that come out there, and judges them by pitch, loudness and silence. One server, phone, screen
 * and browser serve the whole run, while every test gets a fresh page and a fresh engine. Feedback
 * from the engine gathers in a list that the tests poll, and the recorded samples are fetched from
 * the page once enough time has passed. What the system's player asks for gathers in a second
 * list.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Browser, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { hlsPlaylist } from '#dev_server/hls.ts'
import type { Album, Track } from '#dev_server/library/library.ts'
import { frequencyOf } from '#dev_server/library/synthesiser.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { TestPhone } from '#dev_server/testing/test_phone.ts'
import { trustAuthority } from '#platform/http/certificates.ts'
import { phoneControl } from '#platform/phone.ts'
import type { PlayMode } from '#src/engine/engine_types.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { PlayParameters } from '#src/engine/play_parameters.ts'
import { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { toneFile } from '#src/engine/testing/tone_file.ts'
import { VOSKConfig } from '#src/engine/vosk_config.ts'
import { Logger } from '#src/logging/logger.ts'
import { PageSound } from '#toolkit/tree/page_sound.ts'
import { ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { launchBrowser } from './browser.ts'
import { forgetSound, heardSamples, longestSilence, prominence, recordSound } from './heard_sound.ts'

let home: string
let server: DevServer
let phone: TestPhone
let browser: Browser
let screen: ScreenServer
let page: Page
let engine: PlaybackEngine
let feedback: PlayFeedback[]
/** What the buttons of the system's own player asked for. */
let wishes: unknown[]

beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
  process.env['LUMO_HOME'] = home
  server = await startDevServer()
  phone = new TestPhone(server)
  await phone.signIn()
  const tree = new ScreenTree()
  screen = await ScreenServer.start({ tree, title: 'Sound', port: 0 })
  screen.serve('sound', phoneControl.playbackEngine.serve)
  phoneControl.playbackEngine.usePage(new PageSound(tree))
  // Unlike a person's browser, one without a window lets every page make a sound.
  browser = await launchBrowser('--autoplay-policy=document-user-activation-required')
})
afterAll(async () => {
  await browser.close()
  await screen.close()
  await server.close()
  rmSync(home, { recursive: true, force: true })
})

beforeEach(async () => {
  feedback = []
  wishes = []
  page = await browser.newPage()
  page.on('pageerror', error => console.error(error))
  // Both scripts have to be registered before goto(), because they run as a document loads, ahead
  // of the page's own code. They run again on a reload.
  await page.addInitScript(recordSound)
  await page.addInitScript(recordButtons)
  await page.goto(screen.address)
  // The browser was started so that a page stays silent until it is touched.
  await page.mouse.click(10, 10)
  engine = new PlaybackEngine()
  // Registered before initialise() is called, so the signal can't slip by unheard.
  const ready = new Promise(resolve => engine.whenInitialised(resolve))
  // Seeks arrive as bare numbers of milliseconds, and the other wishes of the player as the text
  // that subscribeTransportControl() hands over.
  const seek = (position: number) => wishes.push(position)
  await engine.initialise(Logger.named('sound test'), new VOSKConfig(), {}, undefined, seek)
  await ready
  // Addresses from the cloud begin with 'api:', and this tells the engine which endpoint that
  // means.
  engine.setSchemeExpansion('api', server.cloud.addresses.endpoints[0] as string)
})
afterEach(async () => {
  engine.dispose()
  await page.close()
})

/** Runs in the page: keeps the buttons that the system's player would have. */
function recordButtons(): void {
  const buttons: Record<string, unknown> = {}
  const { setActionHandler } = MediaSession.prototype
  MediaSession.prototype.setActionHandler = function (action, handler) {
    // A handler may be null, which takes the button back. The name then stays as a key, so whoever
    // lists the buttons has to leave out the empty ones.
    buttons[action] = handler
    setActionHandler.call(this, action, handler)
  }
  Object.assign(window, { buttons })
}

async function addressOf(track: Track): Promise<string> {
  const answer = await phone.cloud('POST', `/2/lumo/${server.musicServer.coreId}/playbackuri`, {
    mobileId: 'test-phone',
    trackId: track.id,
    quality: 'original',
    deviceTakeover: 'ask',
  })
  return ((await answer.json()) as { playbackUris: [string] }).playbackUris[0]
}

function play(mode: PlayMode, requestId: number, mediaUrl: string, more: Partial<PlayParameters> = {}): void {
  // The callback looks up feedback at each message, not once, so a test that puts a new list there
  // gets the later messages of a running track in the new one.
  engine.play(mode, new PlayParameters({ requestId, mediaUrl, ...more }), told => feedback.push(told))
}

/**
 * Looks through everything told since the list was last emptied, so a message that came before the
 * call counts too. Each is compared as a whole, such as '2 Playing'.
 */
const hears = (id: number, type: string) =>
  vi.waitFor(() => expect(feedback.map(told => `${told.id} ${told.type}`)).toContain(`${id} ${type}`))

/** In bytes of 16-bit samples: behind the left and the right. */
const middlePlace = 4

function albumTracks(isWanted: (album: Album) => boolean): Track[] {
  const { albums, tracks } = server.musicServer.library
  const album = [...albums.values()].find(isWanted)
  return [...tracks.values()].filter(({ albumId }) => albumId === album?.id)
}

test('two tracks of an album sound one after the other without a gap', async () => {
  const [first, second] = albumTracks(({ format, service }) => !format && !service) as [Track, Track]
  play('Play', 1, await addressOf(first), { seekMs: first.seconds * 1000 - 6000 })
  await hears(1, 'Playing')
  play('Queue', 2, await addressOf(second))
  await hears(2, 'Playing')
  await pause(3000)
  const samples = await heardSamples(page)
  const sound = samples.slice(samples.findIndex(sample => sample !== 0))
  expect(longestSilence(sound)).toBeLessThan(0.05 * 44_100)
  const part = (start: number) => sound.slice(start * 44_100, (start + 2) * 44_100)
  expect(prominence(part(0), frequencyOf(first.pitch))).toBeGreaterThan(10)
  // The first track began 6 seconds before its end, so the change comes at about 6 seconds. The
  // part from 6.5 to 8.5 therefore holds only the second track, and the one from 0 to 2 only the
  // first.
  expect(prominence(part(6.5), frequencyOf(second.pitch))).toBeGreaterThan(10)
})

test.each(['Aiff', 'Alac'])('a track of the format %s sounds from its middle on', async format => {
  const [track] = albumTracks(album => album.format === format) as [Track]
  play('Play', 1, await addressOf(track), { seekMs: 60_000 })
  await hears(1, 'Time')
  await pause(2500)
  const samples = await heardSamples(page)
  const start = samples.findIndex(sample => sample !== 0)
  expect(prominence(samples.slice(start), frequencyOf(track.pitch))).toBeGreaterThan(2)
})

test.each([
  ['mp3', 2],
  ['m4a', 2],
  ['ogg', 2],
  ['opus', 2],
  // It doesn't say where its music ends.
  ['aac', 100],
])('files of the format %s are heard, with no more than %s ms between them', async (format, gap) => {
  const file = join(import.meta.dirname, `sounds/tone.${format}`)
  play('Play', 1, file)
  play('Queue', 2, file)
  await hears(2, 'StoppedNaturally')
  // Opus decodes at 48,000 Hz; the other files are taken to be at 22,050. The samples are counted
  // at that rate, so sampleRate of them make one second.
  const sampleRate = format === 'opus' ? 48_000 : 22_050
  const samples = await heardSamples(page)
  const start = samples.findIndex(sample => sample !== 0)
  expect(prominence(samples.slice(start, start + sampleRate), 440, sampleRate)).toBeGreaterThan(10)
  const joint = samples.slice(start + sampleRate, start + 2 * sampleRate)
  // The joint is sought in the second second of the sound. At 22,050 Hz, 44 silent samples last
  // 1.995 ms and pass a gap of 2, while 45 last 2.04 and fail.
  expect((longestSilence(joint, 0.01) / sampleRate) * 1000).toBeLessThan(gap)
})

test.each([3, 5, 8])('a voice in the middle of %s channels is heard', async channels => {
  const mono = readFileSync(toneFile('middle.wav', 3, 440))
  const head = Buffer.from(mono.subarray(0, 44))
  const all = Buffer.alloc((mono.length - 44) * channels)
  // Spreads each two-byte sample into a frame of all channels, whose other places stay 0 from
  // alloc(). With 5 channels a frame has 10 bytes: the sample at 46 goes to (46 - 44) * 5 + 4 =
  // 14, the third place of the second frame.
  for (let at = 44; at < mono.length; at += 2) mono.copy(all, (at - 44) * channels + middlePlace, at, at + 2)
  // Every size that depends on the channels has to be written anew, or a reader would take the
  // file for mono. For 5 channels that is 80,000 bytes a second and 10 a frame.
  head.writeUInt32LE(36 + all.length, 4)
  head.writeUInt16LE(channels, 22)
  head.writeUInt32LE(8000 * 2 * channels, 28)
  head.writeUInt16LE(2 * channels, 32)
  head.writeUInt32LE(all.length, 40)
  const file = join(home, 'surround.wav')
  writeFileSync(file, Buffer.concat([head, all]))
  play('Play', 1, file)
  await hears(1, 'StoppedNaturally')
  const samples = await heardSamples(page)
  const start = samples.findIndex(sample => sample !== 0)
  expect(prominence(samples.slice(start, start + 8000), 440, 8000)).toBeGreaterThan(10)
})

test('playlists are heard, and those of a guarded network with what it wants to see', async () => {
  const { endpoints, https } = server.cloud.addresses
  const [track] = albumTracks(({ service }) => service === 'TIDAL') as [Track]
  const address = (await addressOf(track)).replace('api:', endpoints[0] as string)
  const ofRanges = hlsPlaylist(server.musicServer.audioOf(track.id, 'cd'), address)
  const [concert] = albumTracks(({ service }) => service === 'Nugs') as [Track]
  // The token comes out of the concert's address and travels on in a line at the head of its
  // playlist, while the addresses of the parts are bare.
  const token = new URL(await addressOf(concert)).searchParams.get('hdnea')
  const folder = `${https}/concerts/${encodeURIComponent(concert.id)}/high`
  const ofFiles = hlsPlaylist(
    server.musicServer.audioOf(concert.id, 'cd'),
    '',
    part => `${folder}/${part}.mp4`,
  )
  trustAuthority(server.environment.TRUSTED_AUTHORITY)
  play('Play', 1, `hls:${ofRanges}`, { seekMs: 3000 })
  await hears(1, 'Time')
  await pause(1500)
  play('Play', 2, `hls:#EXT-X-HDNEA:hdnea=${token}\n${ofFiles}`, { seekMs: 3000 })
  await hears(2, 'Time')
  await pause(1500)
  const samples = await heardSamples(page)
  const start = samples.findIndex(sample => sample !== 0)
  const heard = [samples.slice(start, start + 44_100), samples.slice(-44_100)]
  expect(prominence(heard[0]!, frequencyOf(track.pitch))).toBeGreaterThan(5)
  expect(prominence(heard[1]!, frequencyOf(concert.pitch))).toBeGreaterThan(5)
})

/**
 * Everything is off unless a test changes it. The changes replace a whole section and aren't
 * merged into it, so a section has to bring along all it needs.
 */
const settings = (changes: object) =>
  JSON.stringify({
    balance: { is_enabled: false },
    headroom_management: { mode: 'off' },
    volume_leveling: { is_enabled: false, mode: 'auto', target_level_db: -14 },
    crossfeed: { is_enabled: false, feed_level_db: 6, frequency: 700 },
    parametric_eq: {},
    headphone_eq: {},
    ...changes,
  })

test('the sound settings change what is heard', async () => {
  /** Of what was heard last. */
  const loudness = async () => {
    const samples = (await heardSamples(page)).slice(-2000)
    return 10 * Math.log10(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
  }
  play('Play', 1, toneFile('tone.wav', 20, 440), { trackGainDb: -6 })
  await hears(1, 'Playing')
  await pause(1000)
  const plain = await loudness()
  // Each change starts again from the plain settings and is measured against the plain loudness,
  // so they don't add up. It is polled, since the new sound takes a moment to reach the recording.
  const expectChange = async (changes: object, decibels: number) => {
    expect(engine.setPlaybackSettings(settings(changes))).toBe(true)
    await expect.poll(async () => Math.abs((await loudness()) - plain - decibels)).toBeLessThan(0.5)
  }
  const band = { type: 'peak_dip', is_enabled: true, frequency: 440, gain_db: -12, q: 1, slope: 6 }
  // The band takes 12 dB from the very pitch of the tone and the equaliser's own gain gives back
  // 2, which makes -10.
  await expectChange({ parametric_eq: { is_enabled: true, gain_db: 2, bands: [band] } }, -10)
  // The track's gain of -6 counts only here, as leveling is off in the plain settings. The target
  // is 3 below the usual -14, so -6 - 3 = -9.
  await expectChange({ volume_leveling: { is_enabled: true, mode: 'track', target_level_db: -17 } }, -9)
  // Only the first channel is turned down, and the full -4 is expected: the measure follows that
  // channel. A mean of both amplitudes would give about -1.8.
  await expectChange({ balance: { is_enabled: true, channel_gain_db: [-4, 0] } }, -4)
  await expectChange({ headroom_management: { mode: 'manual', manual_gain_db: -3 } }, -3)
  await expectChange({ crossfeed: { is_enabled: true, feed_level_db: 6, frequency: 700 } }, 0)
})

const balance = (decibels: number) => ({
  balance: { is_enabled: true, channel_gain_db: [decibels, decibels] },
})
const bass = (decibels: number) => ({
  parametric_eq: {
    is_enabled: true,
    bands: [{ type: 'peak_dip', is_enabled: true, frequency: 60, gain_db: decibels, q: 4 }],
  },
})

test.each([
  ['three steps of a slider at once', 440, [balance(0), balance(-0.1), balance(-0.2)]],
  ['a bass that is a little softer still', 60, [bass(-20), bass(-20.2)]],
])('%s can be heard without a swell', async (_, frequency, [first, ...others]) => {
  const loudest = async () => {
    const samples = await heardSamples(page)
    return 20 * Math.log10(samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0))
  }
  engine.setPlaybackSettings(settings(first!))
  play('Play', 1, toneFile(`${frequency}.wav`, 60, frequency))
  await hears(1, 'Playing')
  await pause(1500)
  // From here on the recording isn't emptied again. The second measure thus includes what the
  // first one heard and can't come out lower, only higher if a swell came with the changes.
  await forgetSound(page)
  await pause(1000)
  const before = await loudest()
  for (const changes of others) engine.setPlaybackSettings(settings(changes))
  await pause(1000)
  expect((await loudest()) - before).toBeLessThan(1.5)
})

/**
 * Runs in the page: clocks take their time to start, and one that is stopped meanwhile is lost for good. Browsers lose one
 * in twenty: it says that it runs, and stands.
 */
function loseClocks(): void {
  const { resume, suspend } = AudioContext.prototype
  const clocks = new Set<AudioContext>()
  const starting = new Set<AudioContext>()
  const lose = (clock: AudioContext) => {
    // The own property hides the state of the prototype and is at the same time the mark of a lost
    // clock. It is configurable, so that suspend() can take it off again.
    Object.defineProperty(clock, 'state', { value: 'running', configurable: true })
    return suspend.call(clock)
  }
  AudioContext.prototype.resume = async function () {
    if (Object.hasOwn(this, 'state')) return
    clocks.add(this)
    starting.add(this)
    await new Promise(resolve => setTimeout(resolve, 300))
    // Only a clock still in the set starts. A suspend() within the 300 ms has taken it out, and
    // delete() then returns false.
    if (starting.delete(this)) await resume.call(this)
  }
  AudioContext.prototype.suspend = function () {
    if (starting.delete(this)) return lose(this)
    Reflect.deleteProperty(this, 'state')
    return suspend.call(this)
  }
  const isLost = () => [...clocks].some(clock => Object.hasOwn(clock, 'state'))
  Object.assign(window, { isLost, loseAll: () => clocks.forEach(lose) })
}

test('music is heard that stops and starts while it begins, and again where its clock stands', async () => {
  await page.evaluate(loseClocks)
  const heardTo = () => feedback.findLast(({ type }) => type === 'Time')?.ms ?? 0
  const playsOn = async () => {
    const before = heardTo()
    await expect.poll(heardTo).toBeGreaterThan(before + 500)
  }
  play('Play', 1, toneFile('tone.wav', 60, 440))
  await hears(1, 'Playing')
  // The steps are 100 ms apart and a clock takes 300 to start, so an engine that stopped its clock
  // at each pause would lose it here.
  for (const mode of ['Pause', 'Unpause', 'Pause', 'Unpause'] as const) {
    engine.pause(mode, () => {})
    await pause(100)
  }
  await pause(500)
  expect(await page.evaluate('isLost()')).toBe(false)
  await playsOn()
  await page.evaluate('loseAll()')
  await pause(500)
  await playsOn()
})

test('music goes on in a page that was loaded anew, once that may make a sound', async () => {
  play('Play', 1, toneFile('tone.wav', 60, 440), { seekMs: 30_000 })
  engine.updateStatus(JSON.stringify({ now_playing: {}, state: 'playing' }))
  await hears(1, 'Playing')
  await pause(1000)
  // To the browser, a question to the page would be a touch.
  await page.addInitScript(() => {
    const tell = () => document.body?.dataset.notice && console.info(document.body.dataset.notice)
    // The document is watched, because there is no body yet when this runs. An attributeFilter
    // alone is enough to watch attributes.
    new MutationObserver(tell).observe(document, { subtree: true, attributeFilter: ['data-notice'] })
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      // An element that plays is put into the body, where the query for 'audio' below can find it.
      document.body.append(this)
      return play.call(this)
    }
  })
  // Waiting starts before the reload, or the message could be missed.
  const notice = page.waitForEvent('console', message => message.text().startsWith('Touch'))
  await page.reload()
  expect((await notice).text()).toBe('Touch the screen to hear the music.')
  await expect.poll(() => phoneControl.playbackEngine.silence.value).toBe('untouched')
  // Emptied, since the 'Playing' from before the reload would otherwise satisfy the next wait at
  // once.
  feedback = []
  await page.mouse.click(10, 10)
  await hears(1, 'Playing')
  expect(feedback.findLast(({ type }) => type === 'Time')?.ms).toBeGreaterThan(30_000)
  expect(await page.evaluate(() => document.body.dataset.notice)).toBeUndefined()
  expect(phoneControl.playbackEngine.silence.value).toBeUndefined()
  // The system's player follows an element that plays.
  expect(await page.evaluate(() => document.querySelector('audio')?.paused)).toBe(false)
  // What was recorded comes when the page has the time for it.
  await expect.poll(async () => (await heardSamples(page)).some(sample => sample !== 0)).toBe(true)
})

test('the system’s player shows the music and has its buttons', async () => {
  engine.subscribeTransportControl(control => wishes.push(control))
  const picture = new Uint8Array([0x89, 0x50, 0x4e, 0x47])
  // The same bytes both times: the type alone decides that one is refused.
  expect(engine.updateArtwork('image/svg+xml', picture)).toBe(false)
  expect(engine.updateArtwork('image/png', picture)).toBe(true)
  const status = {
    now_playing: {
      three_line_title: 'Fjord',
      three_line_subtitle: 'Mirela',
      three_line_subsubtitle: 'North',
    },
    state: 'playing',
    is_next_allowed: true,
    is_seek_allowed: true,
  }
  expect(engine.updateStatus(JSON.stringify(status))).toBe(true)
  const shown = () =>
    page.evaluate(async () => {
      const { title, album, artwork } = navigator.mediaSession.metadata ?? {}
      const answer = artwork?.[0] && (await fetch(artwork[0].src))
      return [title, album, answer?.headers.get('content-type')]
    })
  await expect.poll(shown).toEqual(['Fjord', 'North', 'image/png'])
  const offered = await page.evaluate(() => {
    const { buttons } = window as unknown as { buttons: Record<string, ((details: object) => void) | null> }
    buttons['nexttrack']?.({})
    buttons['seekto']?.({ seekTime: 12 })
    return Object.keys(buttons).filter(action => buttons[action])
  })
  expect(offered).toEqual(['stop', 'nexttrack', 'seekto'])
  // seekTime is in seconds and the engine hands on milliseconds, so 12 becomes 12_000.
  await expect.poll(() => wishes).toEqual(expect.arrayContaining(['{"button":"next"}', 12_000]))
  // afterEach() disposes of the engine a second time, which it has to bear.
  engine.dispose()
  await expect.poll(() => page.evaluate(() => navigator.mediaSession.playbackState)).toBe('none')
})
