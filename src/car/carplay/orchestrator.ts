/*
 * Serves one car scene at a time, answering what it asks from the present state of the sources and
 * pushing what changes afterwards. Attaching gathers all listeners in a single subscription;
 * leaving ends it, closes the screens and gives up a pending search for music, whether the car
 * went, another took its place or the whole is disposed of. Changed content refreshes the screens
 * concerned, while another user or a switch between online and offline renews them all. The host's
 * limits outlive a scene, so they may be set before one is attached.
 */
import {
  debounce,
  distinctUntilChanged,
  filter,
  map,
  merge,
  type Observable,
  pairwise,
  Subject,
  Subscription,
  skip,
  startWith,
  tap,
} from 'rxjs'
import { delay } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type {
  ActionRef,
  ActionResult,
  AlertSpec,
  HostLimits,
  NowPlayingConfig,
  RootState,
  ScreenData,
} from '#platform/car/carplay_api.ts'
import { eventsOf } from '#src/events/events_of.ts'
import { S } from '#src/l10n/s.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { type CarConnection, isOffline, signInErrorOf } from '../connection.ts'
import { executeAction } from './action_handler.ts'
import type { CarPlaySources, LibraryChange } from './facades.ts'
import type { CarPlayGridRules } from './grid_rules.ts'
import { type CarPlayLimits, defaultLimits, limitsText } from './limits.ts'
import { OpenScreens } from './open_screens.ts'
import { ScreenDataRouter } from './screen_data_router.ts'
import { albumArtistTap } from './screens/player_screens.ts'
import { rootStateWith } from './tabs.ts'

/** What the car is told without having asked. */
export interface CarPlayPushes {
  /** It had better ask for it anew. */
  rootStateChanged(): void
  screenDataChanged(registrationId: string, data: ScreenData): void
  nowPlayingChanged(config: NowPlayingConfig): void
  popToRoot(): void
  showAlert(alert: AlertSpec): void
}

const log = Loggers.carPlayV2

/** In milliseconds. */
const pause = 150

/**
 * Passes on the last change of a burst, once the pause has gone by without another. Changes at 0,
 * 100 and 200 ms give one emission, at about 350 ms.
 */
const calmed = <T>(changes: Observable<T>): Observable<T> => changes.pipe(debounce(() => delay(pause)))

const profileChanges = eventsOf('core.profile.changed')
const languageChanges = eventsOf('app.locale.changed')

/** Answers what a car wants to see, and keeps what it has open up to date as long as it is there. */
export class CarPlayOrchestrator {
  readonly #sources: CarPlaySources
  readonly #gridRules: Pick<CarPlayGridRules, 'current' | 'changes'>
  readonly #pushes: CarPlayPushes
  readonly #router: ScreenDataRouter
  readonly screens: OpenScreens
  /**
   * Carries no value: listeners read the limits themselves, so these must be stored before it
   * fires.
   */
  readonly #hostLimitChanges = new Subject<void>()
  #hostLimits = defaultLimits
  /**
   * Undefined as long as no car is attached.
   */
  #sceneId: string | undefined
  /**
   * Starts out empty, so that leaving works without a check even if no car ever came.
   */
  #news = new Subscription()
  /** For something to be played, which may take time to be found. */
  #wish = new AbortController()

  constructor(
    sources: CarPlaySources,
    gridRules: Pick<CarPlayGridRules, 'current' | 'changes'>,
    pushes: CarPlayPushes,
  ) {
    this.#sources = sources
    this.#gridRules = gridRules
    this.#pushes = pushes
    this.#router = new ScreenDataRouter(sources)
    this.screens = new OpenScreens({
      // The limits are read at each build and not captured here, so a refresh after a change uses
      // the new ones.
      build: (screenId, ref) => this.#router.build(screenId, ref, this.#limits),
      push: (registrationId, data) => pushes.screenDataChanged(registrationId, data),
    })
  }

  // — What the car asks —

  get rootState(): RootState {
    // Once loading ends, the connection change makes #follow tell the car to ask again.
    return this.#sources.connections.isLoading ? { kind: 'unknown' } : rootStateWith(this.#hostLimits.tabs)
  }

  get nowPlaying(): NowPlayingConfig {
    const { current } = this.#sources.transport
    const { shuffleMode, repeatMode, favorite, radioMode, hasQueue } = current
    // The texts are read anew each time, which is why a change of language can yield a different
    // config.
    const { queue } = S.current
    return {
      shuffleMode,
      repeatMode,
      favorite,
      radioMode,
      upNext: hasQueue ? { button: queue, queue } : undefined,
      enabled: hasQueue,
      albumArtistTap: albumArtistTap(current),
    }
  }

  setLimits(limits: HostLimits): void {
    // Every signal below leads to a push of the root state, which isn't compared with the one
    // before, so equal limits have to stop here.
    if (isEqual(limits, this.#hostLimits)) return
    this.#hostLimits = limits
    log.info(limitsText(this.#limits))
    this.#hostLimitChanges.next()
  }

  /**
   * Gives a new object at each read, so two of them must be compared with isEqual, not by
   * identity.
   */
  get #limits(): CarPlayLimits {
    return { ...this.#hostLimits, gridRule: this.#gridRules.current }
  }

  // — What the driver does —

  /** Whatever he wanted to hear before needn't be found any more. */
  execute(action: ActionRef): Promise<ActionResult> {
    // Must come before the signal is read below, or the new action would get the one just aborted.
    // Other actions, such as toggling shuffle, leave a running search alone.
    if (action.kind === 'playItem') this.#dropWish()
    return executeAction(this.#sources.transport, action, this.#wish.signal)
  }

  #dropWish(): void {
    this.#wish.abort()
    // An aborted controller can't be used again; without a new one every later action would start
    // out aborted.
    this.#wish = new AbortController()
  }

  // — The car comes and goes —

  /**
   * The phone's music goes on, unless the driver is listening to something else. False when there was a car already, be it
   * another one.
   */
  attach(sceneId: string, isOtherAudio: boolean): boolean {
    // For example, attaching a gives true, a again gives false and changes nothing, b gives false
    // after a is torn down. A late detach of a is then ignored, and that of b gives true.
    const before = this.#sceneId
    if (sceneId === before) return false
    if (before !== undefined) {
      log.info(`scene: ${sceneId} supersedes ${before} — tearing down the previous attach`)
      // Has to run before the new id is stored, since it clears the id.
      this.#leave()
    }
    this.#sceneId = sceneId
    this.#news = this.#follow()
    // Not awaited, so the caller gets its answer at once; a failure is logged here because nobody
    // else would catch it.
    if (!isOtherAudio)
      this.#resume(this.#news).catch(error =>
        log.warning(`auto-resume: failed err=${error}`, error, stackOf(error)),
      )
    return before === undefined
  }

  /** False when it is another car that has gone. */
  detach(sceneId: string): boolean {
    const isThis = sceneId === this.#sceneId
    if (isThis) this.#leave()
    else log.info(`scene: ignoring stale disconnect for ${sceneId} (attached=${this.#sceneId ?? 'none'})`)
    return isThis
  }

  dispose(): void {
    this.#leave()
  }

  #leave(): void {
    this.#sceneId = undefined
    this.#dropWish()
    // Also marks the subscription as closed, by which a pending #resume sees that its car has
    // gone.
    this.#news.unsubscribe()
    this.screens.closeAll()
    this.#router.home.forget()
  }

  /**
   * Gets the subscription of its own attach. By the time the queue is known, the field may already
   * hold the open one of another car.
   */
  async #resume(news: Subscription): Promise<void> {
    const { transport } = this.#sources
    const { current, upcoming } = await transport.queue(1)
    if ((current || upcoming.length > 0) && !news.closed) transport.resume()
  }

  // — What changes while it is there —

  #follow(): Subscription {
    const { connections, browse, library, downloads, transport } = this.#sources
    const { screens } = this
    const { home } = this.#router
    const news = new Subscription()
    // Whatever is subscribed through this ends together with the returned subscription.
    const on = <T>(changes: Observable<T>, action: (change: T) => void) => news.add(changes.subscribe(action))

    // The starting value stands for the limits at the time of attaching; skip drops it after it
    // has served for comparison. Without it, skip would swallow the first real change. A signal
    // that leaves the limits equal goes no further.
    const limits = merge(this.#hostLimitChanges, this.#gridRules.changes).pipe(
      startWith(undefined),
      map(() => this.#limits),
      distinctUntilChanged<CarPlayLimits>(isEqual),
      skip(1),
      tap(({ items, sections }) => log.fine(`update: limits changed items=${items} sections=${sections}`)),
    )
    on(merge(limits, languageChanges), () => {
      home.refresh()
      screens.refreshAll()
    })
    const rootChanges = merge(connections.changes, this.#hostLimitChanges, languageChanges)
    on(calmed(rootChanges), () => this.#pushes.rootStateChanged())
    // The first connection seen merely serves as the earlier half of the next pair.
    on(connections.changes.pipe(pairwise()), ([before, now]) => this.#onConnection(before, now))
    on(profileChanges, () => {
      log.fine('update: profile changed')
      this.#onOtherUser()
    })

    on(browse.changes, () => {
      home.refresh()
      screens.refresh('home', 'recentlyAddedList', 'recentlyPlayedList', 'listenLaterList')
    })
    on(home.lateArrivals, () => screens.refresh('home'))
    const lists = (change: LibraryChange) =>
      library.changes.pipe(
        filter(each => each === change),
        tap(() => log.fine(`update: library-changed change=${change}`)),
      )
    on(lists('library'), () => screens.refresh('libraryRoot', 'libraryAlbums', 'libraryArtists'))
    on(lists('playlists'), () => screens.refresh('libraryRoot', 'playlists', 'playlistDetail'))
    on(downloads.changes, () => {
      log.fine(`update: downloads-changed offline=${isOffline(connections.current)}`)
      // Without a server they are all that any screen has.
      if (isOffline(connections.current)) screens.refreshAll()
      else screens.refresh('downloads')
    })

    // The config is made after the pause, from the state at that time, and is pushed only if it
    // differs from the last one.
    const nowPlaying = calmed(merge(transport.changes, languageChanges)).pipe(
      map(() => this.nowPlaying),
      distinctUntilChanged<NowPlayingConfig>(isEqual),
    )
    on(nowPlaying, config => this.#pushes.nowPlayingChanged(config))
    on(transport.changes, () => screens.refresh('nowPlayingLinks'))
    on(transport.queueChanges, () => screens.refresh('queue'))
    on(transport.playbackErrors, message =>
      this.#pushes.showAlert({ message, dismissLabel: S.current.dismiss }),
    )
    return news
  }

  /**
   * Sign-in is compared first, so a change of both sign-in and connectivity is handled once, as
   * another user. A change that affects neither does nothing.
   */
  #onConnection(before: CarConnection, now: CarConnection): void {
    if (signInErrorOf(before) !== signInErrorOf(now)) {
      log.fine(`update: sign-in flip loggedIn=${now !== 'notSignedIn'} hasProfile=${!signInErrorOf(now)}`)
      return this.#onOtherUser()
    }
    if (isOffline(before) === isOffline(now)) return
    log.fine(`update: connectivity flip online=${!isOffline(now)}`)
    this.#router.home.forget()
    // The user is the same, so the driver isn't sent back to the root, unlike in #onOtherUser.
    this.screens.renewAll({ isForeign: false })
  }

  /**
   * What the former user wished for is given up and his home forgotten before the screens are
   * renewed, so that neither is carried over.
   */
  #onOtherUser(): void {
    this.#dropWish()
    this.#router.home.forget()
    if (this.screens.areDeep) {
      log.fine('update: a profile-scoped screen is up — pop to root')
      this.#pushes.popToRoot()
    }
    this.screens.renewAll({ isForeign: true })
  }
}
