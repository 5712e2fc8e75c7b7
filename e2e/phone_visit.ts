import type { Browser, Page, ViewportSize } from 'playwright-core'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { frequencyOf } from '#dev_server/library/synthesiser.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { forgetSound, heardSamples, longestSilence, prominence, recordSound } from './heard_sound.ts'
import { signIn } from './sign_in.ts'

export const password = 'seven herons by the quay'

/** The whole application with its screen and a development server, new for each test of the file that makes it. */
export class PhoneVisit {
  server!: DevServer
  phone!: DrivenPhone
  browser!: Browser
  page!: Page

  /**
   * A phone `beside` another one belongs to the same user, and has the same music server. The server has the demo library,
   * and others up to that many `tracks`.
   */
  constructor({
    viewport = { width: 390, height: 844 },
    beside,
    tracks = 0,
  }: { viewport?: ViewportSize; beside?: PhoneVisit; tracks?: number } = {}) {
    beforeEach(async () => {
      const accounts = defaultSettings.accounts.map(account => ({ ...account, password }))
      const musicServers = defaultSettings.musicServers.map(server => ({ ...server, tracks }))
      this.server = beside?.server ?? (await startDevServer({ accounts, musicServers }))
      this.phone = new DrivenPhone(this.server)
      this.browser = beside?.browser ?? (await launchBrowser())
      this.page = await this.browser.newPage({ viewport })
      await this.page.addInitScript(recordSound)
    })
    afterEach(async () => {
      await this.page?.close()
      await this.phone?.discard()
      if (beside) return
      await this.browser?.close()
      await this.server?.close()
    })
  }

  /** A new user signs in, and comes to the main application. */
  async arrive(): Promise<void> {
    await this.page.goto(await this.phone.start())
    await signIn(this.page, { password })
  }

  /** The application ends, as it usually does or as the battery does, and is opened anew. */
  async restart(signal?: 'SIGTERM' | 'SIGKILL'): Promise<void> {
    await this.phone.stop(signal)
    await this.page.goto(await this.phone.start())
    await this.page.getByRole('tablist').last().waitFor()
  }

  tap = (id: string): Promise<void> => this.page.getByTestId(id).first().click()

  /** Gives its tracks once the first is playing. */
  async playAlbum(): Promise<[Track, Track, Track, ...Track[]]> {
    const { albums, tracks } = this.server.musicServer.library
    const [album] = [...albums.values()].filter(({ service, format }) => !service && !format)
    const play = () =>
      this.phone.run(async ({ objects, transport }, albumId) => {
        const found = await objects.readObject('album', albumId, { fetchOnDemand: true })
        const listed = await found!.getTracks()
        const toPlay = listed.map(track => ({ track }))
        transport.playTracks(albumId, 'playNow', 'album', toPlay)
        return listed.map(({ id }) => id)
      }, album!.id)
    // A busy server may not answer the first time.
    const trackIds = await vi.waitFor(play)
    const played = trackIds.map(id => tracks.get(id)!)
    await this.untilPlaying(played[0]!)
    return played as [Track, Track, Track, ...Track[]]
  }

  untilPlaying = (track: Track): Promise<void> =>
    expect
      .poll(() =>
        this.phone.run(({ transport: { playQueue } }) => [
          playQueue.state,
          playQueue.currentlyPlaying?.trackId,
        ]),
      )
      .toEqual(['playing', track.id])

  /** By its tone, from now on. */
  async untilHeard({ pitch }: Track): Promise<void> {
    await forgetSound(this.page)
    const isHeard = async () => {
      const sound = await heardSamples(this.page, 20_000)
      return sound.length === 20_000 && prominence(sound, frequencyOf(pitch)) > 10
    }
    await expect.poll(isHeard).toBe(true)
  }

  /** For half a second. */
  isSilent = async (): Promise<boolean> => {
    await forgetSound(this.page)
    await this.page.waitForTimeout(500)
    const sound = await heardSamples(this.page)
    return longestSilence(sound) === sound.length
  }

  /** In decibels, of the last second that was heard. */
  loudness = async (): Promise<number> => {
    const samples = await heardSamples(this.page, 44_100)
    return 10 * Math.log10(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
  }

  /** Of the user. */
  get soundPresetsInTheCloud(): readonly unknown[] {
    return this.server.cloud.presets.of(defaultSettings.accounts[0]!.userId).dsp.values
  }
}
