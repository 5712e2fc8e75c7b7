import { createHash } from 'node:crypto'
import type { Car, CarButton, CarPage, CarPlayer, CarRow, CarScreen } from '#common/car.ts'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import type { Messenger } from '../channels/messenger.ts'
import { MethodChannel } from '../channels/method_channel.ts'
import type { EngineChannelStandIn } from '../playback_engine/engine_channel.ts'
import { AndroidAutoHost } from './android_auto_host.ts'
import { carChannels, tell } from './car_channels.ts'
import type { Content, Place, Row } from './car_host.ts'

const loudspeakers = { deviceId: 'car', name: 'Car', type: 'car' }

/** A page has no more for somebody who should look at the road. */
const rowsWhileDriving = 30
const longestQueue = 100

interface Page {
  readonly id: number
  readonly place: Place
  /** None until it is there for the first time. */
  content?: Content
  /** How often it was asked for: only the last answer counts. */
  reads: number
  isStale: boolean
}

/**
 * What stands in the car: a screen with its buttons, a plug for the phone, and loudspeakers. It knows the application only
 * by what the host says of it.
 */
export class HeadUnit implements Car {
  readonly screen: ValueNotifier<CarScreen>
  readonly host: AndroidAutoHost
  readonly #sound: EngineChannelStandIn
  readonly #connection: MethodChannel
  readonly #inTurn = oneByOne()
  #isPluggedIn = false
  #isDriving = false
  #tabs: readonly Place[] = []
  #tabReads = 0
  #whyNoTabs: string | undefined
  /** Each was opened from the one before it. */
  #pages: readonly Page[] = []
  #lastPage = 0
  #player: CarPlayer | undefined
  #queue: readonly Row[] = []
  #notice: CarScreen['notice']
  /** By their names. */
  readonly #pictures = new Map<string, string>()

  constructor(messenger: Messenger, sound: EngineChannelStandIn) {
    this.#sound = sound
    this.#connection = new MethodChannel(carChannels.connection, messenger)
    this.#connection.setHandler(() => this.#isPluggedIn)
    new MethodChannel(carChannels.session, messenger).setHandler(() => this.#isPluggedIn)
    this.host = new AndroidAutoHost(messenger, {
      onPlayer: player => {
        this.#player = player
        this.#show()
      },
      onQueue: rows => {
        this.#queue = rows
        this.#show()
      },
      onNotice: text => {
        this.#notice = { id: (this.#notice?.id ?? 0) + 1, text }
        this.#show()
      },
      onContent: ids => unawaited(this.#follow(ids), 'Reading what a car shows'),
    })
    this.screen = new ValueNotifier(this.#drawn())
  }

  /** Resolves when the application has come to terms with it. */
  async plugIn(isPluggedIn: boolean): Promise<void> {
    if (isPluggedIn === this.#isPluggedIn) return
    this.#isPluggedIn = isPluggedIn
    this.#clear()
    const connect = async () => {
      await tell(this.#connection, 'carConnectionChanged', isPluggedIn)
      await (isPluggedIn ? this.host.begin() : this.host.end())
    }
    await Promise.all([
      isPluggedIn ? this.#sound.changeOutput(loudspeakers) : this.#sound.loseOutput(),
      this.#inTurn(connect),
    ])
    if (this.#isPluggedIn) await this.#follow()
  }

  drive(isDriving: boolean): void {
    this.#isDriving = isDriving
    this.#show()
  }

  async openTab(id: string): Promise<void> {
    const tab = this.#tabs.find(tab => tab.id === id)
    if (tab) await this.#open(tab, [])
  }

  async tap(rowId: string): Promise<void> {
    const rows = this.#pages.at(-1)?.content?.sections.flatMap(section => section.rows)
    const row = rows?.find(row => row.id === rowId)
    if (row?.opens) await this.#open(row.opens)
    else await row?.play?.()
  }

  async goBack(): Promise<void> {
    if (this.#pages.length < 2) return
    this.#pages = this.#pages.slice(0, -1)
    this.#show()
    await this.#refresh()
  }

  async search(text: string): Promise<void> {
    await this.#open(this.host.results(text))
  }

  async say(text: string): Promise<void> {
    // Assistants tell only what is to be played.
    const wish = text.replace(/^play\s+/i, '')
    if (!(await this.host.say(wish))) await this.search(wish)
  }

  press(button: CarButton): Promise<void> {
    return this.host.press(button)
  }

  seek(position: number): Promise<void> {
    return this.host.seek(position)
  }

  async playEntry(queueRowId: string): Promise<void> {
    await this.#queue.find(row => row.id === queueRowId)?.play?.()
  }

  async picture(name: string, pixels: number): Promise<Uint8Array> {
    const reference = this.#pictures.get(name)
    if (reference === undefined) throw new Error('The car shows no such picture')
    return this.host.picture(reference, pixels)
  }

  // — What the application offers —

  /** Reads anew what isn't true any more: the places with these ids, or all there is. */
  async #follow(ids?: readonly string[]): Promise<void> {
    for (const page of this.#pages) if (!ids || ids.includes(page.place.id)) page.isStale = true
    if (!ids) await this.#readTabs()
    await this.#refresh()
  }

  async #readTabs(): Promise<void> {
    const read = ++this.#tabReads
    const tabs = await this.host.tabs().catch(() => [])
    const whyNoTabs = tabs.length > 0 ? undefined : await this.host.whyNoTabs().catch(() => undefined)
    if (read !== this.#tabReads) return
    this.#tabs = tabs
    this.#whyNoTabs = whyNoTabs
    if (!tabs.length) this.#pages = []
    this.#show()
    if (tabs[0] && !this.#pages.length) await this.#open(tabs[0], [])
  }

  async #open(place: Place, below = this.#pages): Promise<void> {
    this.#pages = [...below, { id: ++this.#lastPage, place, reads: 0, isStale: true }]
    this.#show()
    await this.#refresh()
  }

  /** Of the page that is seen; the others wait until they are. */
  async #refresh(): Promise<void> {
    const page = this.#pages.at(-1)
    if (!page?.isStale) return
    page.isStale = false
    const read = ++page.reads
    const content = await page.place.read().catch(error => ({ sections: [], message: String(error) }))
    if (read !== page.reads) return
    page.content = content
    this.#show()
  }

  // — What is seen —

  #clear(): void {
    this.#tabReads++
    this.#tabs = []
    this.#whyNoTabs = undefined
    this.#pages = []
    this.#player = undefined
    this.#queue = []
    this.#pictures.clear()
    this.#show()
  }

  #show(): void {
    this.screen.value = this.#drawn()
  }

  #drawn(): CarScreen {
    const page = this.#pages.at(-1)
    return {
      isPluggedIn: this.#isPluggedIn,
      isDriving: this.#isDriving,
      tabs: this.#tabs.map(({ id, title, icon }) => ({ id, title, icon })),
      openTab: this.#pages[0]?.place.id,
      whyNoTabs: this.#whyNoTabs,
      page: page && this.#drawnPage(page),
      player: this.#player && { ...this.#player, picture: this.#nameOf(this.#player.picture) },
      queue: this.#drawnRows(this.#queue.slice(0, this.#isDriving ? rowsWhileDriving : longestQueue)),
      notice: this.#notice,
    }
  }

  #drawnPage({ id, place, content }: Page): CarPage {
    let room = this.#isDriving ? rowsWhileDriving : Number.POSITIVE_INFINITY
    const all = content?.sections ?? []
    const sections = all.flatMap(section => {
      const rows = section.rows.slice(0, room)
      room -= rows.length
      return rows.length > 0 ? [{ ...section, rows: this.#drawnRows(rows) }] : []
    })
    const count = (list: readonly { readonly rows: readonly unknown[] }[]) =>
      list.reduce((sum, { rows }) => sum + rows.length, 0)
    return {
      id,
      title: place.title,
      canGoBack: this.#pages.length > 1,
      isLoading: !content,
      sections,
      isCut: count(sections) < count(all),
      message: content?.message,
    }
  }

  #drawnRows(rows: readonly Row[]): readonly CarRow[] {
    return rows.map(({ id, title, subtitle, picture, icon, opens, play }) => {
      const canBeTapped = opens !== undefined || play !== undefined
      return { id, title, subtitle, picture: this.#nameOf(picture), icon, canBeTapped }
    })
  }

  /** What the application calls its pictures is its own business, and may say more than a page should know. */
  #nameOf(reference: string | undefined): string | undefined {
    if (reference === undefined) return undefined
    const name = createHash('sha256').update(reference).digest('hex').slice(0, 32)
    this.#pictures.set(name, reference)
    return name
  }
}
