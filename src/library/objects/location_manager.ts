import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Store } from '#platform/object_store/store.ts'
import { LocationData } from '#src/database/location_data.ts'
import { Logger } from '#src/logging/logger.ts'

/** Knows which storage locations of the server are available, as the last synchronisation told it. */
export class LocationManager extends ChangeNotifier {
  readonly #logger = Logger.named('LocationManager')
  readonly #store: Store
  #locations: readonly LocationData[] = []

  constructor(store: Store) {
    super()
    this.#store = store
    this.loadLocations()
  }

  get locations(): readonly LocationData[] {
    return this.#locations
  }

  /** Takes over what the store has now. */
  loadLocations(): void {
    this.#locations = this.#store.box(LocationData).getAll()
    this.#logger.info('loaded locations')
    for (const { locationId, name, isAvailable, unavailableReason } of this.#locations)
      this.#logger.info(
        `  id=${locationId} name=${name} isAvailable=${isAvailable} unavailableReason=${unavailableReason ?? null}`,
      )
    this.notifyListeners()
  }

  /** Any location is, as long as none is known. */
  isAvailable(locationId: string): boolean {
    return (
      this.#locations.length === 0 ||
      this.#locations.some(location => location.isAvailable && location.locationId === locationId)
    )
  }
}
