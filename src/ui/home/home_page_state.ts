import type { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { random } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import { Bits } from '#src/bits/bits.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { ListenLaterCubit } from '#src/library/listen_later/listen_later_cubit.ts'
import { RecentActivityCubit } from '#src/library/recents/recent_activity_cubit.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { CollaboratorsData, PerformingTheMusicOfData } from '#src/server_answers/sections/artist_sections.ts'
import {
  DailyPicksData,
  GenresForYouData,
  RecentListeningData,
  TarnEditorialPlaylistsData,
  WhatYouveBeenListeningToData,
} from '#src/server_answers/sections/home_sections.ts'
import {
  AlbumsWithExtrasData,
  ArtistsData,
  MixesData,
  PlaylistsData,
} from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import type { API } from '#src/server_api/api.ts'
import { onRecord } from '#src/ui/page_states/listed_page_state.ts'
import { MultipartLoader } from '#src/ui/page_states/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import {
  type FragmentOptions,
  OnFragment,
  OnFragments,
  PageFragment,
  PageFragmentBuilder,
} from '#src/ui/page_states/page_fragments.ts'
import type { LoadInitiation, PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'

type RecentsCore = ConstructorParameters<typeof RecentActivityCubit>[0]
type ListenLaterCore = ConstructorParameters<typeof ListenLaterCubit>[0]

/** What the home page needs of the `Core`. */
export interface HomePageCore extends PageCore, ChangeNotifier, RecentsCore, ListenLaterCore {
  readonly recentManager: RecentsCore['recentManager'] & ChangeNotifier
  readonly listenLaterManager: ListenLaterCore['listenLaterManager'] & ChangeNotifier
  readonly api: Pick<API, 'getHomePage'>
}

export interface HomeLiveRadioData {
  readonly recentlyPlayed: readonly Station[]
  readonly local: readonly Station[]
}

/** What the sections show, by their keys. */
export interface HomeSections {
  header: undefined
  recent_activity: RecentActivityCubit
  listen_later: ListenLaterCubit
  daily_picks: DailyPicksData
  new_releases_for_you: AlbumsWithExtrasData
  your_daily_mixes: MixesData
  tarn_editorial_playlists: TarnEditorialPlaylistsData
  live_radio: HomeLiveRadioData
  your_recent_artists: ArtistsData
  genres_for_you: GenresForYouData
  performing_the_music_of: PerformingTheMusicOfData
  collaborators: CollaboratorsData
  tidal_playlists: PlaylistsData
  kkbox_playlists: PlaylistsData
  qobuz_playlists: PlaylistsData
}

/** Joins the page with the first part that the server sends. */
class ConditionalPageFragment extends PageFragmentBuilder {
  readonly #make: () => PageFragment
  #shown: PageFragment | undefined

  constructor(key: string, payload: unknown) {
    super()
    this.#make = () => new PageFragment(key, payload)
  }

  override onFragments(): boolean {
    if (this.#shown) return false
    this.#shown = this.#make()
    return true
  }

  override getFragments(): PageFragment[] {
    return this.#shown ? [this.#shown] : []
  }
}

/** They are there without the server. */
const ownSections: ReadonlySet<string> = new Set(['header', 'recent_activity', 'listen_later'])

const part = (name: string) => `page.home.${name}`
const partners = ['tidal', 'kkbox', 'qobuz'] as const

/** The sections of the home page. They begin to load when it is made, and keep their order as long as it lives. */
export class HomePageState extends MultipartPageState<HomePageCore> {
  readonly recentActivityCubit: RecentActivityCubit
  readonly #listenLaterCubit: ListenLaterCubit
  readonly #leave: () => void

  constructor(core: HomePageCore) {
    super(core, 'Home')
    this.recentActivityCubit = new RecentActivityCubit(core)
    this.#listenLaterCubit = new ListenLaterCubit(core)
    this.#reloadListenLater()
    const preferences = di.get(PreferencesManager)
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

    const loader = new MultipartLoader([...this.#ownSections(), ...this.#partnerSections()], this)
    this.logger.info(`starting with ${this.fragments.length} fragments`)
    const take = () => {
      this.fragments = loader.fragments
      this.notifyListeners()
    }
    loader.addListener(take)
    take()
    this.load(() => core.api.getHomePage(preferences.browseSettings))
  }

  override reload(initiation: LoadInitiation = 'programmatic'): void {
    super.reload(initiation)
    this.reloadRecents()
  }

  reloadRecents(): void {
    unawaited(this.recentActivityCubit.reload(), 'loading recent activity')
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    const since = this.lastLoadInitiationTime?.getTime() ?? 0
    const isNews = ({ key, time }: PageFragment) => !ownSections.has(key) && time.getTime() >= since
    return this.fragments.some(isNews) ? 'primarySet' : 'none'
  }

  protected override onFinishedLoading(): void {
    super.onFinishedLoading()
    bus.emit(new Event('pages.home.updated'))
  }

  override dispose(): void {
    this.#leave()
    super.dispose()
  }

  #reloadListenLater(): void {
    unawaited(this.#listenLaterCubit.reload(), 'loading what to listen to later')
  }

  #ownSections(): PageFragmentBuilder[] {
    const keepsFirst = { acceptsUpdates: false }
    /** No view shows it yet. */
    const keepsNoneWaiting = { holdsLaterSections: false }
    const hasDailyPicks = Bits.get('tarnmobile.supports_daily_picks.prod').getBool(true)
    const hasRadio = Bits.get('tarnmobile.live_radio.enabled').getBool(false)
    const section = (key: string, ...rest: [Parameters<typeof onRecord>[2], FragmentOptions?]) =>
      onRecord(part(key), key, ...rest)
    return [
      new PageFragment('header'),
      new PageFragment('recent_activity', this.recentActivityCubit),
      new ConditionalPageFragment('listen_later', this.#listenLaterCubit),
      ...(hasDailyPicks ? [section('daily_picks', DailyPicksData)] : []),
      section('new_releases_for_you', AlbumsWithExtrasData),
      section('your_daily_mixes', MixesData),
      section('recent_listening', RecentListeningData, keepsNoneWaiting),
      section('what_youve_been_listening_to', WhatYouveBeenListeningToData, keepsNoneWaiting),
      section('tarn_editorial_playlists', TarnEditorialPlaylistsData),
      ...(hasRadio ? [liveRadio()] : []),
      section('your_recent_artists', ArtistsData),
      section('genres_for_you', GenresForYouData),
      section('performing_the_music_of', PerformingTheMusicOfData, keepsFirst),
      section('collaborators', CollaboratorsData, keepsFirst),
    ]
  }

  /** No service comes first every time. */
  #partnerSections(): PageFragmentBuilder[] {
    const isOn = partners.map(name =>
      Bits.get(`tarnmobile.partner_browsers.${name}.enabled.prod`).getBool(true),
    )
    const shown = partners.filter((_, index) => isOn[index])
    const flags = partners.map((name, index) => `${name}=${isOn[index]}`).join(' ')
    this.logger.info(`Home partner flags ${flags} count=${shown.length}`)
    return random.shuffled(shown).map(name => {
      const build = (fragment: ResponseFragment) => {
        const { isEmpty, isFromCache, originalLength } = fragment
        if (name !== 'qobuz') {
          const facts = `empty=${isEmpty} fromCache=${isFromCache} length=${originalLength}`
          this.logger.info(`Home partner fragment ${name} received ${facts}`)
        }
        return isEmpty
          ? undefined
          : new PageFragment(`${name}_playlists`, PlaylistsData.parse(fragment.jsonData))
      }
      return new OnFragment(part(`${name}_playlists`), build, { buildWhenEmpty: true })
    })
  }
}

function liveRadio(): PageFragmentBuilder {
  const stationsOf = (fragment: ResponseFragment | undefined) =>
    !fragment || fragment.isEmpty ? [] : StationsData.parse(fragment.jsonData).stations
  return new OnFragments(
    [part('recently_played_stations'), part('local_stations')],
    ([recentlyPlayed, local]) => {
      const payload: HomeLiveRadioData = {
        recentlyPlayed: stationsOf(recentlyPlayed),
        local: stationsOf(local),
      }
      return new PageFragment('live_radio', payload)
    },
    { buildWhenEmpty: true },
  )
}
