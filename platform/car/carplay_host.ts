/*
 * Serves a head unit from two sources: tabs, pages and the queue come from the application through
 * `CarPlayAppApi`, and what plays comes from the `SystemPlayer`. News from the application come in
 * through `CarPlayHostApi` and reach the listener only while a car is plugged in. Open pages are
 * kept by number in `#screens`: the first read asks for the screen, news replace its data, and the
 * listener is then told to read again. When the application comes or goes, or a car is plugged in,
 * `#greet` drops all pages and starts over.
 */
import type { CarButton, CarIcon } from '#common/car.ts'
import { unawaited } from '#common/failures.ts'
import type { MediaButton } from '#common/sound.ts'
import { Assistant } from '../assistant/assistant.ts'
import type { Messenger } from '../channels/messenger.ts'
import { callerOf, serve } from '../channels/operations.ts'
import type { SystemPlayer } from '../playback_engine/system_player.ts'
import { whileServed } from './car_channels.ts'
import {
  type CarHost,
  type Content,
  type HostListener,
  type Place,
  type Row,
  rowsWhileDriving,
} from './car_host.ts'
import {
  type ActionKind,
  type ActionRef,
  CarPlayAppApi,
  CarPlayHostApi,
  type HostLimits,
  type HostTexts,
  type MediaKind,
  type NowPlayingConfig,
  type ScreenData,
  type ScreenRef,
} from './carplay_api.ts'
import { contentOf, type Taps, tapOf } from './carplay_content.ts'

const limits: HostLimits = {
  items: 500,
  sections: 100,
  gridImages: 8,
  tabs: 5,
  titledCovers: true,
  displayWidth: 800,
  displayHeight: 480,
  displayScale: 2,
}
/** One more than is shown, from which the head unit sees that there is more. */
const itemsWhileDriving = rowsWhileDriving + 1

const tabIcons: Readonly<Record<string, CarIcon>> = {
  house: 'home',
  magnifyingglass: 'search',
  'music.note.list': 'library',
  'arrow.down.circle': 'downloads',
}
/** The system has some of the buttons, and the application the others. */
const buttons: Readonly<Record<CarButton, { system: MediaButton } | { application: ActionKind }>> = {
  play: { system: 'play' },
  previous: { system: 'previous' },
  next: { system: 'next' },
  shuffle: { application: 'toggleShuffle' },
  repeat: { application: 'cycleRepeat' },
  favorite: { application: 'toggleFavorite' },
  radio: { application: 'toggleRadio' },
}

/** An open page. The application sends it anew whenever it has changed. */
interface OpenScreen {
  /**
   * What `onContent` is told when the page changes. For a tab it is the `tabId`, otherwise kind
   * and id, such as `albumDetail:7`.
   */
  readonly placeId: string
  readonly screenId: string
  readonly registrationId: string
  /** Resolves when the application has answered, be it that it has nothing to show yet. */
  readonly answered: Promise<void>
  /** What came last, as an answer or as news. */
  data?: ScreenData
}

/** Stands for a page, but is the list beside what plays. */
const queuePage = 0
const scene = 'car'

/**
 * The program on the phone that shows whole screens of the application in a car. What plays and the buttons for it are the
 * system's own. It is there before any car is, and hears from the application when that is ready.
 */
export class CarPlayHost implements CarHost {
  readonly deepest = 5
  /** The application, as it is asked from here. */
  readonly application: CarPlayAppApi
  readonly #listener: HostListener
  readonly #player: SystemPlayer
  readonly #assistant: Assistant
  #texts: HostTexts | undefined
  #unavailable: string | undefined
  /** Who answers on the application's side, if anybody does. */
  #instance: number | undefined
  /**
   * Decides through `#car` whether the listener hears anything; nothing here calls `#listener`
   * directly.
   */
  #isPluggedIn = false
  #limits = limits
  /** Of what the application was told of the car. */
  #lastNumber = 0
  #config: NowPlayingConfig | undefined
  /**
   * By page number. 0 is taken by the queue, so a place must not be read with that number: its
   * news would go to `onQueue`.
   */
  readonly #screens = new Map<number, OpenScreen>()
  /**
   * Isn't set back when the pages are cleared, so news for a dropped page can't match the one that
   * has its number now.
   */
  #lastRegistration = 0

  constructor(messenger: Messenger, listener: HostListener, player: SystemPlayer) {
    this.application = callerOf(messenger, CarPlayAppApi)
    this.#listener = listener
    this.#player = player
    this.#assistant = new Assistant(messenger, player)
    player.playing.addListener(() => this.#tellPlayer())
    serve(messenger, CarPlayHostApi, {
      setStrings: (_, texts) => {
        this.#texts = texts
      },
      setUnavailableMessage: message => {
        this.#unavailable = message
        this.#car?.onContent()
      },
      setDartReady: (instance, isReady) => {
        // A farewell counts only from the instance that answers now. If 2 has reported itself and
        // `false` from 1 comes afterwards, 2 stays.
        if (!isReady && instance !== this.#instance) return
        this.#instance = isReady ? instance : undefined
        this.#tell(() => this.#greet())
      },
      rootStateChanged: () => this.#car?.onContent(),
      screenDataChanged: (_, __, ___, registrationId, data) => this.#update(registrationId, data),
      nowPlayingChanged: (_, __, config) => this.#take(config),
      popToRoot: () => this.#car?.onHome(),
      showAlert: (_, __, { message }) => this.#car?.onNotice(message),
    })
  }

  get #car(): HostListener | undefined {
    return this.#isPluggedIn ? this.#listener : undefined
  }

  /** An application that has gone has nothing more to hear. */
  #tell(call: () => Promise<unknown>): void {
    unawaited(whileServed(call), 'Telling the application of a car')
  }

  // — The car comes and goes —

  async begin(): Promise<void> {
    this.#isPluggedIn = true
    this.#tell(() => this.#greet())
  }

  async end(): Promise<void> {
    // From here on `#car` is undefined, so answers and news that are still under way reach no
    // listener.
    this.#isPluggedIn = false
    this.#screens.clear()
    // Coming and going share one count: a first visit is told as 1 and 2, the next as 3 and 4.
    this.#tell(() => this.application.onCarPlayDisconnected(scene, ++this.#lastNumber))
  }

  async #greet(): Promise<void> {
    // Pages opened before are unknown to an application that has just started. Once they are gone,
    // the next read asks anew, with a new registration.
    this.#screens.clear()
    // Without an application its buttons fall back to their defaults and the queue is emptied,
    // while the system's player is still shown.
    if (this.#instance === undefined) this.#take(undefined)
    else if (this.#isPluggedIn) {
      await this.application.limitsChanged(this.#limits)
      await this.application.onCarPlayConnected(scene, ++this.#lastNumber, false)
      this.#take(await this.application.getNowPlayingConfig())
    }
    this.#car?.onContent()
  }

  async drive(isDriving: boolean): Promise<void> {
    // While driving, 30 + 1 = 31 items are asked for. Without a car the limits are only kept, and
    // `#greet` sends them when one comes.
    this.#limits = isDriving ? { ...limits, items: itemsWhileDriving } : limits
    if (this.#isPluggedIn) this.#tell(() => this.application.limitsChanged(this.#limits))
  }

  // — Screens —

  async tabs(): Promise<readonly Place[]> {
    if (this.#instance === undefined) return []
    const { tabs = [] } = await this.application.getRootState()
    return tabs.map(({ tabId, title, systemIconName, screenRef }) => {
      const place = this.#placeOf(screenRef, title, tabId)
      const read = async (page: number) => {
        // Only the read that opens the page counts as choosing the tab; reading it again after
        // news doesn't report it a second time.
        if (!this.#screens.has(page)) await this.application.onTabSelected(tabId)
        return place.read(page)
      }
      return { ...place, icon: tabIcons[systemIconName], read }
    })
  }

  async whyNoTabs(): Promise<string | undefined> {
    // With an application but no tabs yet, the car says that it is loading; without one, it shows
    // the message left for that case, if any.
    return this.#instance === undefined ? this.#unavailable : this.#texts?.loading
  }

  #placeOf(ref: ScreenRef, title: string, id = `${ref.kind}:${ref.id ?? ''}`): Place {
    return {
      id,
      title,
      read: page => this.#read(page, ref, id),
      close: page => this.#close(page),
    }
  }

  async #read(page: number, ref: ScreenRef, placeId: string): Promise<Content> {
    // Reads of one page share one request, even after it has failed: the page then keeps saying
    // that it couldn't be loaded until news bring data or it is opened anew.
    const screen = this.#screens.getOrInsertComputed(page, () => this.#open(page, ref, placeId))
    if (!screen.data) await screen.answered
    return screen.data
      ? this.#contentOf(screen.data)
      : { sections: [], message: this.#texts?.couldNotLoadPage }
  }

  #open(page: number, ref: ScreenRef, placeId: string): OpenScreen {
    const screenId = `page ${page}`
    const registrationId = `${++this.#lastRegistration}`
    const answered = this.application.getScreenData(ref, screenId, registrationId).then(
      data => {
        // News may overtake the answer and are newer, so data that is already there stays. The
        // callback runs after this method has returned, when `screen` below has its value.
        screen.data ??= data
      },
      () => {},
    )
    const screen: OpenScreen = { placeId, screenId, registrationId, answered }
    return screen
  }

  #close(page: number): void {
    const screen = this.#screens.get(page)
    this.#screens.delete(page)
    // Closing a page that isn't open tells the application nothing, which lets `#showQueue` close
    // the queue without looking first.
    if (screen) this.#tell(() => this.application.onScreenDisposed(screen.screenId, screen.registrationId))
  }

  #update(registrationId: string, data: ScreenData): void {
    const [page, screen] =
      [...this.#screens].find(([, screen]) => screen.registrationId === registrationId) ?? []
    // News for a page that was closed or dropped in the meantime end here.
    if (!screen) return
    screen.data = data
    if (page === queuePage) this.#car?.onQueue(rowsOf(this.#contentOf(data)))
    else this.#car?.onContent([screen.placeId])
  }

  #contentOf(data: ScreenData): Content {
    return contentOf(data, this.#taps)
  }

  get #taps(): Taps {
    return {
      open: (ref, title) => this.#placeOf(ref, title),
      execute: action => this.#execute(action),
      seeMore: this.#texts?.seeMore ?? '',
    }
  }

  async #execute(action: ActionRef): Promise<void> {
    const { ok, errorMessage } = await this.application.executeAction(action)
    // A failure without a message passes silently.
    if (!ok && errorMessage) this.#car?.onNotice(errorMessage)
  }

  // — What plays —

  #take(config: NowPlayingConfig | undefined): void {
    this.#config = config
    this.#tellPlayer()
    this.#tell(() => this.#showQueue())
  }

  #tellPlayer(): void {
    const { session, isLoading, position, length, toldAt, artwork } = this.#player.playing.value
    const { state, title, artist, buttons } = session
    if (state === 'none') return this.#car?.onPlayer(undefined)
    // Until the application has given its config, shuffle and radio count as off, and the favorite
    // is undefined, which differs from `false` for `notFavorite`.
    const {
      shuffleMode,
      repeatMode = 'off',
      favorite = 'unavailable',
      radioMode,
      albumArtistTap,
    } = this.#config ?? {}
    // The picture's reference holds the artwork's address, so it changes along with that address,
    // although `picture` looks only at the part before the first colon.
    this.#car?.onPlayer(
      {
        state: isLoading ? 'loading' : state,
        title,
        artist,
        picture: artwork && `${playing}:${session.artwork?.address}`,
        position,
        toldAt,
        length,
        hasNext: buttons.includes('next'),
        shuffle: shuffleMode === 'on',
        repeat: repeatMode,
        favorite: favorite === 'unavailable' ? undefined : favorite === 'favorite',
        radio: radioMode === 'on',
      },
      albumArtistTap && tapOf(albumArtistTap, title, this.#taps).opens,
    )
  }

  async #showQueue(): Promise<void> {
    if (!this.#config?.upNext) {
      this.#close(queuePage)
      this.#car?.onQueue([])
    } else if (!this.#screens.has(queuePage)) {
      const content = await this.#read(queuePage, { kind: 'queue' }, 'queue')
      // The music may have gone during the wait. The page is closed then, and showing this answer
      // would bring back a queue that has just been emptied.
      if (this.#screens.has(queuePage)) this.#car?.onQueue(rowsOf(content))
    }
  }

  async press(button: CarButton): Promise<void> {
    const pressed = buttons[button]
    if ('application' in pressed) return this.#execute({ kind: pressed.application })
    const isPlaying = this.#player.playing.value.session.state === 'playing'
    // The car has one button for both, so `play` becomes `pause` while something plays.
    this.#player.press(button === 'play' && isPlaying ? 'pause' : pressed.system)
  }

  async seek(position: number): Promise<void> {
    this.#player.seek(position)
  }

  async say(text: string): Promise<undefined> {
    this.#car?.onNotice(await this.#assistant.say(text))
  }

  async picture(reference: string, pixels: number): Promise<Uint8Array> {
    // Only the first colon separates: `album:a:b` gives the kind `album` and the id `a:b`. For
    // what plays the key isn't used, since the system's player holds the picture itself.
    const [kind, ...id] = reference.split(':')
    const key = { kind: kind as MediaKind, objectId: id.join(':') }
    const { artwork } = this.#player.playing.value
    const bytes = kind === playing ? artwork : await this.application.requestImage(key, pixels)
    if (!bytes) throw new Error('The application has no such picture')
    return bytes
  }
}

/** Names the system's picture of what plays, beside those of the application. */
const playing = 'playing'
/**
 * The head unit takes the queue as one list, so the sections are joined in their order and their
 * titles are dropped.
 */
const rowsOf = ({ sections }: Content): readonly Row[] => sections.flatMap(({ rows }) => rows)
