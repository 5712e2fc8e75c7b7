/*
 * Keeps the list of home page sections and announces each change to it. The constructor does the
 * wiring: it makes the cubits for recent activity and listen later, follows the sources that
 * should reload them, and gives the builders from homeSections to a MultipartLoader. Server parts
 * then travel from load through the loader into fragments, while the two cubits refresh by their
 * own route. dispose has to be called, or the followed sources keep their listeners.
 */
import type { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { ListenLaterCubit } from '#src/library/listen_later/listen_later_cubit.ts'
import { RecentActivityCubit } from '#src/library/recents/recent_activity_cubit.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import type { LoadInitiation, PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import { homeSections } from './home_sections.tsx'

/**
 * Taken from the cubit's constructor, so when the cubit needs more of the core, HomePageCore
 * demands it at compile time.
 */
type RecentsCore = ConstructorParameters<typeof RecentActivityCubit>[0]
type ListenLaterCore = ConstructorParameters<typeof ListenLaterCubit>[0]

/** What the home page needs of the `Core`. */
export interface HomePageCore extends PageCore, ChangeNotifier, RecentsCore, ListenLaterCore {
  /**
   * The managers must be notifiers as well, since the constructor adds listeners to them.
   */
  readonly recentManager: RecentsCore['recentManager'] & ChangeNotifier
  readonly listenLaterManager: ListenLaterCore['listenLaterManager'] & ChangeNotifier
  /**
   * Narrowed to one method, so a test can supply a core without a whole API.
   */
  readonly api: Pick<API, 'getHomePage'>
}

/** The sections of the home page. They begin to load when it is made, and keep their order as long as it lives. */
export class HomePageState extends MultipartPageState<HomePageCore> {
  readonly recentActivityCubit: RecentActivityCubit
  readonly #listenLaterCubit: ListenLaterCubit
  readonly #leave: () => void

  constructor(core: HomePageCore) {
    super(core, 'Home')
    this.recentActivityCubit = new RecentActivityCubit(core)
    this.#listenLaterCubit = new ListenLaterCubit(core)
    // Starts the first load by hand, because the listeners added below answer later changes only.
    this.#reloadListenLater()
    const preferences = di.get(PreferencesManager)
    // Each source is kept together with its listener, because taking a listener off needs the very
    // function that was added. Recents follow one source, listen later follows three, among them
    // the core itself.
    const followed = [
      { source: core.recentManager, listener: () => this.reloadRecents() },
      ...[core, preferences.listenLaterPreferences, core.listenLaterManager].map(source => ({
        source,
        listener: () => this.#reloadListenLater(),
      })),
    ]
    for (const { source, listener } of followed) source.addListener(listener)
    this.#leave = () => {
      for (const { source, listener } of followed) source.removeListener(listener)
    }

    const sections = homeSections({
      recentActivity: this.recentActivityCubit,
      listenLater: this.#listenLaterCubit,
      logger: this.logger,
    })
    const loader = new MultipartLoader(sections, this)
    this.logger.info(`starting with ${this.fragments.length} fragments`)
    // The list is replaced before the listeners hear of it, so they read the new one.
    const take = () => {
      this.fragments = loader.fragments
      this.notifyListeners()
    }
    loader.addListener(take)
    // Called once directly for the sections that need no server part; otherwise they would wait
    // for the loader's first notice.
    take()
    // Comes last, so that the loader is being followed before a part can arrive. The browse
    // settings are read when the function runs, not when it is handed over.
    this.load(() => core.api.getHomePage(preferences.browseSettings))
  }

  /**
   * Recents are not part of the server's page and need their own reload. Listen later is not
   * reloaded here; it follows its sources.
   */
  override reload(initiation: LoadInitiation = 'programmatic'): void {
    super.reload(initiation)
    this.reloadRecents()
  }

  reloadRecents(): void {
    unawaited(this.recentActivityCubit.reload(), 'loading recent activity')
  }

  /**
   * New releases alone decide this. After a reload it is none again although the old section is
   * still listed, until the part has come anew.
   */
  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    const hasNews = this.containsRecentFragmentsWithKeys(this.fragments, ['new_releases_for_you'])
    return hasNews ? 'primarySet' : 'none'
  }

  protected override onFinishedLoading(): void {
    super.onFinishedLoading()
    bus.emit(new Event('pages.home.updated'))
  }

  /**
   * The listeners go first, so a late notice cannot start a reload on a page that is being taken
   * down.
   */
  override dispose(): void {
    this.#leave()
    super.dispose()
  }

  #reloadListenLater(): void {
    unawaited(this.#listenLaterCubit.reload(), 'loading what to listen to later')
  }
}
