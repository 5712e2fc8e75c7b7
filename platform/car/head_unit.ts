/*
 * Keeps the state of a car's screen and draws it as one value for whoever watches. Taps, speech
 * and plugging change private fields or go to the host of the present kind, and news from the
 * hosts comes back through one listener; either way the screen is then built anew from the fields.
 * Pages form a stack of which only the top one is read, while those below are marked as stale and
 * wait. Answers may arrive late, so tabs and pages count their reads and drop any but the latest.
 */
import { createHash } from 'node:crypto'
import type { Car, CarButton, CarKind, CarPage, CarPlayer, CarRow, CarScreen } from '#common/car.ts'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import type { Messenger } from '../channels/messenger.ts'
import { MethodChannel } from '../channels/method_channel.ts'
import type { PlaybackEngineStandIn } from '../playback_engine/playback_engine.ts'
import { AndroidAutoHost } from './android_auto_host.ts'
import { carChannels, tell, whileServed } from './car_channels.ts'
import {
  type CarHost,
  type Content,
  type HostListener,
  type Place,
  type Row,
  rowsWhileDriving,
} from './car_host.ts'
import { carKindAtStart } from './car_kind.ts'
import { CarPlayHost } from './carplay_host.ts'

const loudspeakers = { deviceId: 'car', name: 'Car', type: 'car' }

/**
 * Limits the queue while the car stands; while it drives, rowsWhileDriving does.
 */
const longestQueue = 100

/** The phone's screen is also its loudspeaker. */
const silences = {
  closed: 'Open the phone’s screen to hear the music.',
  untouched: 'Touch the phone’s screen to hear the music.',
}

/**
 * These objects change in place and are told apart by identity. The same place may be open twice,
 * so reading and closing it pass the page's own id.
 */
interface Page {
  readonly id: number
  readonly place: Place
  /** None until it is there for the first time. */
  content?: Content
  /** How often it was asked for: only the last answer counts. */
  reads: number
  /**
   * Says that the content must be read once the page is on top; new pages start with it set.
   */
  isStale: boolean
}

/**
 * What stands in the car: a screen with its buttons, a plug for the phone, and loudspeakers. It knows the application only
 * by what the host says of it.
 */
export class HeadUnit implements Car {
  readonly screen: ValueNotifier<CarScreen>
  /** For who asks the application what nobody can tap on. */
  readonly host: AndroidAutoHost
  readonly #hosts: Readonly<Record<CarKind, CarHost>>
  readonly #sound: PlaybackEngineStandIn
  readonly #connection: MethodChannel
  /**
   * Runs the plug's work strictly one after the other, however fast the plug moves.
   */
  readonly #inTurn = oneByOne()
  #kind = carKindAtStart()
  #isPluggedIn = false
  #isDriving = false
  #tabs: readonly Place[] = []
  /**
   * Goes up with each read of the tabs and each clearing, which makes answers still on their way
   * outdated.
   */
  #tabReads = 0
  #whyNoTabs: string | undefined
  /** Each was opened from the one before it. */
  #pages: readonly Page[] = []
  /**
   * Isn't reset when the plug is pulled, so an id never comes back for another page.
   */
  #lastPage = 0
  #player: CarPlayer | undefined
  #playingPlace: Place | undefined
  #queue: readonly Row[] = []
  #notice: CarScreen['notice']
  /** By their names. */
  readonly #pictures = new Map<string, string>()

  constructor(messenger: Messenger, sound: PlaybackEngineStandIn) {
    this.#sound = sound
    this.#connection = new MethodChannel(carChannels.connection, messenger)
    this.#connection.setHandler(() => this.#isPluggedIn)
    const isAndroidSession = () => this.#isPluggedIn && this.#kind === 'androidAuto'
    new MethodChannel(carChannels.session, messenger).setHandler(isAndroidSession)
    /** The application goes on telling until it has noticed that the plug is out. */
    const whilePluggedIn =
      <News extends unknown[]>(take: (...news: News) => void) =>
      (...news: News) => {
        // Looks at the plug when the news arrives, not when the listener was made.
        if (this.#isPluggedIn) take(...news)
      }
    const listener: HostListener = {
      onPlayer: whilePluggedIn((player, place) => {
        this.#playingPlace = place
        // Stays undefined without a player; otherwise it also tells whether openPlaying has
        // somewhere to go.
        this.#player = player && { ...player, canBeOpened: place !== undefined }
        this.#show()
      }),
      onQueue: whilePluggedIn(rows => {
        this.#queue = rows
        this.#show()
      }),
      onNotice: whilePluggedIn(text => this.#notify(text)),
      onContent: whilePluggedIn(ids => unawaited(this.#follow(ids), 'Reading what a car shows')),
      onHome: whilePluggedIn(() => unawaited(this.#leaveTo(1), 'Going home in a car')),
    }
    this.host = new AndroidAutoHost(messenger, listener)
    this.#hosts = {
      androidAuto: this.host,
      carPlay: new CarPlayHost(messenger, listener, sound.systemPlayer),
    }
    // Before this line there is no screen for #show to write to. News can't get that far earlier,
    // because the plug starts out.
    this.screen = new ValueNotifier(this.#drawn())
    sound.silence.addListener(() => this.#show())
  }

  get #presentHost(): CarHost {
    return this.#hosts[this.#kind]
  }

  /**
   * The old kind must be unplugged before the switch, so that its own host is the one that ends.
   * The plug then returns to where it was.
   */
  async choose(kind: CarKind): Promise<void> {
    const wasPluggedIn = this.#isPluggedIn
    await this.plugIn(false)
    this.#kind = kind
    this.#show()
    await this.plugIn(wasPluggedIn)
  }

  /** Resolves when the application has come to terms with it. */
  async plugIn(isPluggedIn: boolean): Promise<void> {
    // A repeated call returns at once and doesn't wait for the first to finish.
    if (isPluggedIn === this.#isPluggedIn) return
    // Set before anything is awaited, so news that comes from now on is judged by the new state.
    this.#isPluggedIn = isPluggedIn
    this.#clear()
    // Held here because the work below may have to wait its turn, and choose may have changed the
    // kind by then.
    const host = this.#presentHost
    const connect = async () => {
      await tell(this.#connection, 'carConnectionChanged', isPluggedIn)
      await (isPluggedIn ? host.begin() : host.end())
    }
    const { channel } = this.#sound
    await Promise.all([
      isPluggedIn ? channel.changeOutput(loudspeakers) : channel.loseOutput(),
      this.#inTurn(connect),
    ])
    // Asks the field, not the argument: the plug may have been pulled out during the wait, and
    // then there is nothing to read.
    if (this.#isPluggedIn) await this.#follow()
  }

  async drive(isDriving: boolean): Promise<void> {
    this.#isDriving = isDriving
    this.#show()
    // Both hosts are told, not just the present one, so a later change of kind finds the other
    // informed.
    for (const host of Object.values(this.#hosts)) await host.drive?.(isDriving)
  }

  async openTab(id: string): Promise<void> {
    const tab = this.#tabs.find(tab => tab.id === id)
    // An empty stack below closes all that was open, even when the same tab is tapped again.
    if (tab) await this.#open(tab, [])
  }

  async tap(rowId: string): Promise<void> {
    // Searches the whole content, not the rows as cut for driving, and includes each section's row
    // for more. A row that opens a place does so even if it could play; an unknown id does
    // nothing.
    const sections = this.#pages.at(-1)?.content?.sections ?? []
    const rows = sections.flatMap(({ rows, more }) => (more ? [...rows, more] : rows))
    const row = rows.find(row => row.id === rowId)
    if (row?.opens) await this.#open(row.opens)
    else await row?.play?.()
  }

  async goBack(): Promise<void> {
    // On the first page this asks for 0 pages, which #leaveTo ignores.
    await this.#leaveTo(this.#pages.length - 1)
  }

  async search(text: string): Promise<void> {
    const results = this.#presentHost.results?.(text)
    if (results) await this.#open(results)
  }

  async say(text: string): Promise<void> {
    const found = await whileServed(() => this.#presentHost.say(text))
    // Without a find the present page stays, as after a spoken 'pause'.
    if (found) await this.#open(found)
  }

  press(button: CarButton): Promise<void> {
    return this.#presentHost.press(button)
  }

  seek(position: number): Promise<void> {
    return this.#presentHost.seek(position)
  }

  async playEntry(queueRowId: string): Promise<void> {
    await this.#queue.find(row => row.id === queueRowId)?.play?.()
  }

  async openPlaying(): Promise<void> {
    if (this.#playingPlace) await this.#open(this.#playingPlace)
  }

  async picture(name: string, pixels: number): Promise<Uint8Array> {
    // Knows only names that were drawn since the plug last moved.
    const reference = this.#pictures.get(name)
    if (reference === undefined) throw new Error('The car shows no such picture')
    return this.#presentHost.picture(reference, pixels)
  }

  // — What the application offers —

  /** Reads anew what isn't true any more: the places with these ids, or all there is. */
  async #follow(ids?: readonly string[]): Promise<void> {
    // Marks pages at any depth, though #refresh reads just the top one. Tabs are read again only
    // when no ids are given.
    for (const page of this.#pages) if (!ids || ids.includes(page.place.id)) page.isStale = true
    if (!ids) await this.#readTabs()
    await this.#refresh()
  }

  async #readTabs(): Promise<void> {
    const read = ++this.#tabReads
    // A failed read counts as having no tabs, which leads to the explanation below.
    const tabs = await this.#presentHost.tabs().catch(() => [])
    const whyNoTabs = tabs.length > 0 ? undefined : await this.#explain()
    // Checked after both waits, so neither the tabs nor the reason of an older read can overwrite
    // newer ones.
    if (read !== this.#tabReads) return
    this.#tabs = tabs
    this.#whyNoTabs = whyNoTabs
    if (!tabs.length) this.#setPages([])
    this.#show()
    // Opens the first tab only if nothing is open, so reading the tabs anew doesn't throw anyone
    // off their page.
    if (tabs[0] && !this.#pages.length) await this.#open(tabs[0], [])
  }

  #explain(): Promise<string | undefined> | string {
    return this.#kind === carKindAtStart()
      ? this.#presentHost.whyNoTabs().catch(() => undefined)
      : `The phone serves cars of the other kind. LUMO_CAR=${this.#kind} makes it serve this one.`
  }

  async #open(place: Place, below = this.#pages): Promise<void> {
    // Counts the pages that would lie below: with a limit of 5, a fifth page still opens and a
    // sixth brings the notice. Opening a tab starts from none.
    if (below.length === this.#presentHost.deepest)
      return this.#notify('This car opens no more pages above each other.')
    // Shown without content first, which draws it as loading until the read is done.
    this.#setPages([...below, { id: ++this.#lastPage, place, reads: 0, isStale: true }])
    this.#show()
    await this.#refresh()
  }

  /** Closes the pages above the first ones. */
  async #leaveTo(count: number): Promise<void> {
    // With three pages open, 2 closes the top one and 1 leaves only the first; 0, or 3 and more,
    // changes nothing.
    if (count < 1 || count >= this.#pages.length) return
    this.#setPages(this.#pages.slice(0, count))
    this.#show()
    await this.#refresh()
  }

  #setPages(pages: readonly Page[]): void {
    // Compares objects, so kept pages must be passed on as they are; a copy would count as closed.
    // Each closed page is reported to its place by its id.
    const closed = this.#pages.filter(page => !pages.includes(page))
    this.#pages = pages
    for (const { id, place } of closed) place.close?.(id)
  }

  /** Of the page that is seen; the others wait until they are. */
  async #refresh(): Promise<void> {
    const page = this.#pages.at(-1)
    if (!page?.isStale) return
    // Lowered before the read, so that a change during it can raise it again and cause another.
    page.isStale = false
    const read = ++page.reads
    // A failure becomes a page with the error as its message, so loading ends either way.
    const content = await page.place.read(page.id).catch(error => ({ sections: [], message: String(error) }))
    // If read 2 began while read 1 was running, the answer to 1 is dropped here, whichever comes
    // first.
    if (read !== page.reads) return
    page.content = content
    this.#show()
  }

  // — What is seen —

  #clear(): void {
    // Outdates a read of the tabs that is still running, which could otherwise bring them back
    // after the plug is out.
    this.#tabReads++
    this.#tabs = []
    this.#whyNoTabs = undefined
    this.#setPages([])
    this.#player = undefined
    this.#queue = []
    this.#pictures.clear()
    this.#show()
  }

  #notify(text: string): void {
    // The number rises with each notice, so the same text twice can still be told apart.
    this.#notice = { id: (this.#notice?.id ?? 0) + 1, text }
    this.#show()
  }

  #show(): void {
    this.screen.value = this.#drawn()
  }

  /**
   * Also fills #pictures on the way, as every picture drawn gets its name here.
   */
  #drawn(): CarScreen {
    const page = this.#pages.at(-1)
    // Without a player there is no music to miss, so no reason for silence is given.
    const silence = this.#player && this.#sound.silence.value
    return {
      kind: this.#kind,
      isPluggedIn: this.#isPluggedIn,
      isDriving: this.#isDriving,
      tabs: this.#tabs.map(({ id, title, icon }) => ({ id, title, icon })),
      openTab: this.#pages[0]?.place.id,
      whyNoTabs: this.#whyNoTabs,
      page: page && this.#drawnPage(page),
      player: this.#player && { ...this.#player, picture: this.#nameOf(this.#player.picture) },
      queue: this.#drawnRows(this.#queue.slice(0, this.#isDriving ? rowsWhileDriving : longestQueue)),
      whySilent: silence && silences[silence],
      notice: this.#notice,
    }
  }

  #drawnPage({ id, place, content }: Page): CarPage {
    // One allowance for the whole page: with 30, sections of 20 and 15 rows show 20 and 10, and
    // later ones vanish with their headings. The row for more isn't counted. A standing car has no
    // limit.
    let room = this.#isDriving ? rowsWhileDriving : Number.POSITIVE_INFINITY
    const all = content?.sections ?? []
    const sections = all.flatMap(section => {
      const rows = section.rows.slice(0, room)
      room -= rows.length
      const more = section.more && this.#drawnRows([section.more])[0]
      return rows.length > 0 ? [{ ...section, rows: this.#drawnRows(rows), more }] : []
    })
    // Compares rows drawn with rows offered, so a page counts as cut only when some are left out.
    const count = (list: readonly { readonly rows: readonly unknown[] }[]) =>
      list.reduce((sum, { rows }) => sum + rows.length, 0)
    // The application may speak another language by now.
    const { title } = this.#tabs.find(tab => tab.id === place.id) ?? place
    return {
      id,
      title: content?.title ?? title,
      canGoBack: this.#pages.length > 1,
      canType: !this.#isDriving && this.#presentHost.results !== undefined,
      isLoading: !content,
      sections,
      isCut: count(sections) < count(all),
      message: content?.message,
    }
  }

  #drawnRows(rows: readonly Row[]): readonly CarRow[] {
    // Builds each row field by field, so the functions behind opens and play stay here and the
    // screen learns only whether a tap is possible.
    return rows.map(({ picture, marks = [], opens, play, isForSpeech = false, ...row }) => ({
      id: row.id,
      title: row.title,
      subtitle: row.subtitle,
      picture: this.#nameOf(picture),
      icon: row.icon,
      marks,
      canBeTapped: opens !== undefined || play !== undefined || isForSpeech,
      isForSpeech,
    }))
  }

  /** What the application calls its pictures is its own business, and may say more than a page should know. */
  #nameOf(reference: string | undefined): string | undefined {
    if (reference === undefined) return undefined
    // The same reference gives the same name each time, so drawing again adds no entries, and the
    // name doesn't reveal the reference. Half of the 64 hex digits are kept.
    const name = createHash('sha256').update(reference).digest('hex').slice(0, 32)
    this.#pictures.set(name, reference)
    return name
  }
}
