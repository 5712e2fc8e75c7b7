import { ValueNotifier } from '#common/change_notifier.ts'
import type { Core } from '#src/core/core.ts'
import { bus, type Event } from '#src/events/event_bus.ts'

/**
 * The `Core` that a car may use: none from the moment when it begins to end, though the application still has it then. Must
 * be there before the first one.
 */
export class PresentCore extends ValueNotifier<Core | undefined> {
  constructor() {
    super(undefined)
    bus.addEventHandler('CoreEvent.coreCreationSuccess', this.#onCreated)
    bus.addEventHandler('CoreEvent.coreDestroyed', this.#onDestroyed)
  }

  override dispose(): void {
    bus.removeEventHandler('CoreEvent.coreCreationSuccess', this.#onCreated)
    bus.removeEventHandler('CoreEvent.coreDestroyed', this.#onDestroyed)
    super.dispose()
  }

  readonly #onCreated = ({ payload }: Event<Core>) => {
    this.value = payload
  }

  readonly #onDestroyed = () => {
    this.value = undefined
  }
}
