import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { Profile } from '#src/database/profile.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

interface ProfileCore {
  readonly store: Store
  /** None in the background, where no profile can be selected. */
  readonly connectivity?: Pick<MainConnectivityPort, 'selectProfile'>
}

/** Who of the server's users it is that uses the phone. */
export class ProfileManager extends ChangeNotifier {
  readonly #logger = Logger.named('ProfileManager')
  readonly #core: ProfileCore
  #profiles: readonly Profile[] = []
  #selectedProfile: Profile | undefined

  constructor(core: ProfileCore) {
    super()
    this.#core = core
  }

  get profiles(): readonly Profile[] {
    return this.#profiles
  }

  get selectedProfile(): Profile | undefined {
    return this.#selectedProfile
  }

  /** Takes over what the store has now, and who was selected last. */
  loadProfiles(): void {
    this.#logger.info('loading profiles')
    this.#profiles = this.#core.store.box(Profile).getAll()
    this.#logger.info(`loaded profiles: (${this.#profiles.map(({ profileId }) => profileId).join(', ')})`)
    const selectedId = di.get(PreferencesManager).profilePreferences.selectedProfileId
    this.#selectedProfile = this.#profiles.find(({ profileId }) => profileId === selectedId)
    this.notifyListeners()
    const name = this.#selectedProfile?.name
    this.#logger.info(name === undefined ? 'no profile selected' : `selected profile: ${name}`)
  }

  /** None is selected when there is no such profile. Changes nothing when the connectivity doesn't take it. */
  selectProfile(profileId: string): void {
    const profile = this.#profiles.find(other => other.profileId === profileId)
    if (!this.#core.connectivity?.selectProfile(profile?.profileId)) {
      return this.#logger.warning(`the connectivity layer did not take the profile ${profileId}`)
    }
    if (profile && profileId === this.#selectedProfile?.profileId) return
    this.#selectedProfile = profile
    if (!profile) return this.notifyListeners()
    bus.emit(new Event('core.profile.changed', profileId))
    this.#logger.fine(`set profile to ${profileId}`)
    this.notifyListeners()
  }
}
