/*
 * Builds the groups of settings over one shared `Preferences` store and offers what concerns them
 * together: listing, clearing and reloading. The base class keeps the store before the field
 * initialisers read it; callers then read and write through a single group, such as
 * `transportPreferences.volume`. Clearing finds the groups among the manager's own properties, so
 * a namespace declared as a field takes part without being registered anywhere. Reloading goes
 * straight to the store, past the groups.
 */
import type { Preferences } from '#platform/preferences/preferences.ts'
import { BrowseSettings } from './browse_settings.ts'
import {
  AlbumBrowserPreferences,
  ArtistAlbumsBrowserPreferences,
  ArtistBrowserPreferences,
  ArtistCompositionsBrowserPreferences,
  ArtistRecordingsBrowserPreferences,
  ComposerBrowserPreferences,
  CompositionAlbumsBrowserPreferences,
  CompositionBrowserPreferences,
  CompositionRecordingsBrowserPreferences,
  DownloadBrowserPreferences,
  FolderBrowserPreferences,
  GenreBrowserPreferences,
  LibraryAlbumsPreferences,
  PlaylistBrowserPreferences,
  RecordingsBrowserSortPreferences,
  TagBrowserPreferences,
  TrackBrowserPreferences,
} from './browser_preferences.ts'
import { CarLibraryPreferences } from './car_library_preferences.ts'
import {
  DownloadPromptPreferences,
  DownloadsPreferences,
  SmartDownloadPreferences,
} from './download_preferences.ts'
import { DSPPreferences } from './dsp_preferences.ts'
import {
  ActiveTabPersistencePreferences,
  ConnectionPreferences,
  CorePreferences,
  DevPanelPreferences,
  ListenLaterPreferences,
  LocalizationLanguageChangeData,
  NowPlayingPanePreferences,
  ProfilePreferences,
  QobuzLandingPagePreferences,
} from './general_preferences.ts'
import { PlayActionPreferences } from './play_action_preferences.ts'
import { PreferencesNamespace } from './preferences_namespace.ts'
import { TarnRadioPreferences } from './radio_preferences.ts'
import { StreamingQualityPreferences } from './streaming_quality_preferences.ts'
import { PlayQueuePreferences, TransportPreferences } from './transport_preferences.ts'
import { StoredUsageReports } from './usage_report_preferences.ts'

/** Gives the store to the fields below, which are made before a constructor of their own class could run. */
class OverStore {
  readonly store: Preferences

  constructor(store: Preferences) {
    // `PreferencesManager` declares no constructor, so the argument of `new
    // PreferencesManager(store)` arrives here. Its initialisers run once this constructor has
    // returned; assigned any later, the store would reach them as undefined.
    this.store = store
  }
}

/** All settings of a thread, and whatever else the application remembers in small pieces. */
export class PreferencesManager extends OverStore {
  /**
   * The order of these fields is also the order in which `allPreferenceNamespaces` lists them and
   * `clear()` resets them.
   */
  readonly corePreferences = new CorePreferences(this.store)
  readonly connectionPreferences = new ConnectionPreferences(this.store)
  readonly profilePreferences = new ProfilePreferences(this.store)
  readonly transportPreferences = new TransportPreferences(this.store)
  readonly playQueuePreferences = new PlayQueuePreferences(this.store)
  readonly tarnRadioPreferences = new TarnRadioPreferences(this.store)
  /**
   * Takes part in `clear()`, which therefore also drops the plays in `storedFeedback` that still
   * wait to be reported.
   */
  readonly usageReportManagerPreferences = new StoredUsageReports(this.store)
  readonly playlistBrowserPreferences = new PlaylistBrowserPreferences(this.store)
  readonly tagBrowserPreferences = new TagBrowserPreferences(this.store)
  readonly albumBrowserPreferences = new AlbumBrowserPreferences(this.store)
  /**
   * A second instance of the class used just above. The name given here keeps its stored values
   * apart; without it both would work on the same keys.
   */
  readonly downloadableAlbumBrowserPreferences = new AlbumBrowserPreferences(
    this.store,
    'DownloadableAlbumBrowserPreferences',
  )
  readonly artistBrowserPreferences = new ArtistBrowserPreferences(this.store)
  readonly artistRecordingsBrowserPreferences = new ArtistRecordingsBrowserPreferences(this.store)
  readonly artistAlbumsBrowserPreferences = new ArtistAlbumsBrowserPreferences(this.store)
  readonly artistCompositionsBrowserPreferences = new ArtistCompositionsBrowserPreferences(this.store)
  readonly composerBrowserPreferences = new ComposerBrowserPreferences(this.store)
  readonly compositionBrowserPreferences = new CompositionBrowserPreferences(this.store)
  readonly compositionRecordingsBrowserPreferences = new CompositionRecordingsBrowserPreferences(this.store)
  readonly compositionAlbumsBrowserPreferences = new CompositionAlbumsBrowserPreferences(this.store)
  readonly genreBrowserPreferences = new GenreBrowserPreferences(this.store)
  readonly trackBrowserPreferences = new TrackBrowserPreferences(this.store)
  readonly folderBrowserPreferences = new FolderBrowserPreferences(this.store)
  readonly downloadBrowserPreferences = new DownloadBrowserPreferences(this.store)
  readonly recordingsBrowserSortPreferences = new RecordingsBrowserSortPreferences(this.store)
  readonly playActionPreferences = new PlayActionPreferences(this.store)
  readonly libraryAlbumsPreferences = new LibraryAlbumsPreferences(this.store)
  readonly carLibraryPreferences = new CarLibraryPreferences(this.store)
  readonly browseSettings = new BrowseSettings(this.store)
  readonly qobuzLandingPagePreferences = new QobuzLandingPagePreferences(this.store)
  readonly listenLaterPreferences = new ListenLaterPreferences(this.store)
  readonly streamingQualityPreferences = new StreamingQualityPreferences(this.store)
  readonly smartDownloadPreferences = new SmartDownloadPreferences(this.store)
  readonly downloadsPreferences = new DownloadsPreferences(this.store)
  readonly downloadPromptPreferences = new DownloadPromptPreferences(this.store)
  readonly localizationLanguageChangeData = new LocalizationLanguageChangeData(this.store)
  readonly activeTabPersistencePreferences = new ActiveTabPersistencePreferences(this.store)
  readonly dspPreferences = new DSPPreferences(this.store)
  readonly nowPlayingPanePreferences = new NowPlayingPanePreferences(this.store)
  readonly devPanelPreferences = new DevPanelPreferences(this.store)

  /** A new list of those that belong to the server; the others outlast its unpairing. */
  allPreferenceNamespaces(): PreferencesNamespace[] {
    // Compared by identity, so these must be the very instances held in the fields above. A new
    // namespace that should survive `clear()` has to be added here, since being cleared is the
    // default.
    const lasting: readonly PreferencesNamespace[] = [
      this.folderBrowserPreferences,
      this.listenLaterPreferences,
      this.nowPlayingPanePreferences,
    ]
    // `Object.values` yields own enumerable properties, which class fields are; a namespace behind
    // a getter or a `#private` name would be missed and keep its values. It yields `store` as
    // well, which the `instanceof` check drops.
    return Object.values(this).filter(
      member => member instanceof PreferencesNamespace && !lasting.includes(member),
    )
  }

  /**
   * Goes namespace by namespace without a rollback: should one throw, the earlier ones are already
   * back at their defaults and the later ones keep their values.
   */
  clear(): void {
    for (const namespace of this.allPreferenceNamespaces()) namespace.clear()
  }

  /** Takes over what other threads have stored since. */
  reload(): void {
    // One call serves all groups, as they were built over this same store. No `notifyListeners` is
    // called here.
    this.store.reload()
  }
}
