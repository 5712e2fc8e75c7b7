import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { Bits } from '#src/bits/bits.ts'

const isOn = (name: string, fallback: boolean) => Bits.get(name).getBool(fallback)

/** Switches of features, each read anew at every call. */
export const FeatureFlags = {
  get enableUniversalSharingLinks(): boolean {
    return isOn('tarnmobile.universal_sharing_links.enabled', false)
  },
  get enablePlaybackBenchmarking(): boolean {
    return isOn('tarnmobile.playback_benchmarking.enabled', false)
  },
  get enableDailyPicksAnalytics(): boolean {
    return isOn('tarnmobile.daily_picks.enable_analytics.prod', false)
  },
  get enablePlaylistCoverImages(): boolean {
    return isOn('tarnmobile.playlist_cover_images.enabled.prod', true)
  },
}

/** What a music server says it can do; what it doesn't say, it can't. */
export interface ServerCapabilities {
  readonly focusSupported?: boolean
  readonly nugsSupported?: boolean
  readonly boxSetsSupported?: boolean
}

/** Switches of which some need the music server's support as well. */
export class LumoFeatureFlags {
  readonly #capabilities: () => ServerCapabilities | undefined

  constructor(capabilities: () => ServerCapabilities | undefined) {
    this.#capabilities = capabilities
  }

  /** Follows the server that the port has discovered. */
  static over(port: { readonly discovered: ServerCapabilities | undefined }): LumoFeatureFlags {
    return new LumoFeatureFlags(() => port.discovered)
  }

  static ofServer(server: ServerCapabilities | undefined): LumoFeatureFlags {
    return new LumoFeatureFlags(() => server)
  }

  get enableFocus(): boolean {
    return !!this.#capabilities()?.focusSupported && isOn('tarnmobile.focus.enabled.prod', true)
  }

  get enableNugs(): boolean {
    return !!this.#capabilities()?.nugsSupported && isOn('tarnmobile.nugs.enabled.prod', true)
  }

  get enableBoxSets(): boolean {
    return !!this.#capabilities()?.boxSetsSupported && isOn('tarnmobile.boxsets.enabled.prod2', true)
  }

  static get tabletLayoutsEnabled(): boolean {
    return isOn('tarnmobile.tablet_layouts.enabled.prod', true)
  }

  static get inAppReviewEnabled(): boolean {
    return isOn('tarnmobile.in_app_review.enabled', false)
  }

  static get keepAliveWindowEnabled(): boolean {
    return isOn('tarnmobile.keep_alive_window.enabled.prod', true)
  }

  static get androidKeepAliveWindowEnabled(): boolean {
    return LumoFeatureFlags.keepAliveWindowEnabled
  }

  static get continueListeningEnabled(): boolean {
    return isOn('tarnmobile.continue_listening.enabled.prod', true)
  }

  /** How long a car must play until it counts, in milliseconds. */
  static get continueListeningCarPlayToCount(): number {
    return Bits.get('tarnmobile.continue_listening.car_minutes').getInt(5) * 60_000
  }

  static get carPlayGridSettingEnabled(): boolean {
    return Bits.get('tarnmobile.carplay.grid_setting.enabled').value === true
  }
}

const gridKey = 'carplay_grid_when_space_permits'

/** Whether the user wants a grid in the car where there is room for one. */
export class CarPlayGridPreference extends ChangeNotifier {
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    super()
    this.#preferences = preferences
  }

  get prefersGrid(): boolean {
    return this.#preferences.getBool(gridKey) ?? false
  }
}
