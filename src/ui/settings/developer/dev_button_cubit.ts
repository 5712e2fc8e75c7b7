import { unawaited } from '#common/failures.ts'
import { StateHolder } from '#common/state_holder.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'

const [xKey, yKey, visibleKey] = ['lumo_dev_button_x', 'lumo_dev_button_y', 'lumo_dev_button_visible']

export interface DevButtonState {
  /** From the screen's top left corner; none where the button hasn't been moved yet. */
  readonly position: { readonly x: number; readonly y: number } | undefined
  readonly isVisible: boolean
}

/** Where the developer button floats, kept from one start to the next. */
export class DevButtonCubit extends StateHolder<DevButtonState> {
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    const [x, y] = [preferences.getDouble(xKey), preferences.getDouble(yKey)]
    super({
      position: x === undefined || y === undefined ? undefined : { x, y },
      isVisible: preferences.getBool(visibleKey) ?? true,
    })
    this.#preferences = preferences
  }

  updatePosition(position: { x: number; y: number }): void {
    this.emit({ ...this.state, position })
    this.#keep(this.#preferences.setDouble(xKey, position.x), this.#preferences.setDouble(yKey, position.y))
  }

  /** A button that is shown again is where it was at first. */
  setVisible(isVisible: boolean): void {
    this.#keep(this.#preferences.setBool(visibleKey, isVisible))
    if (isVisible) this.#keep(this.#preferences.remove(xKey), this.#preferences.remove(yKey))
    this.emit({ position: isVisible ? undefined : this.state.position, isVisible })
  }

  #keep(...writes: Promise<void>[]): void {
    for (const write of writes) unawaited(write, 'keeping the place of the developer button')
  }
}
