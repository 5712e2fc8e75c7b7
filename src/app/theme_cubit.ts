/*
 * Holds the chosen theme and the theme data it comes to. The choice is read from the preferences
 * once, at construction; later ones arrive on the event bus, and a change of the phone's
 * brightness recomputes the state for the same choice. Both listeners stay registered until
 * `close`.
 */
import { di } from '#common/service_locator.ts'
import { StateHolder } from '#common/state_holder.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import {
  DarkThemeData,
  LightThemeData,
  type MainThemeData,
} from '#src/design_system/themes/main_theme_data.ts'
import { type TarnThemeTypes, tarnThemeTypes } from '#src/design_system/themes/tarn_themes.ts'
import { bus, type Event } from '#src/events/event_bus.ts'

const choiceKey = 'BrowseSettings_appTheme'
const darkIndex = 2

export interface ThemeState {
  /** The user's choice. */
  readonly type: TarnThemeTypes
  /** What it comes to on this phone now. */
  readonly data: MainThemeData
}

const light = new LightThemeData()
const dark = new DarkThemeData()

function stateOf(type: TarnThemeTypes): ThemeState {
  // Fixed themes go by their name, so 'classicLight' stays light on a dark phone.
  const isDark = type === 'autoBrightness' ? phone.window.brightness.value === 'dark' : /dark/i.test(type)
  return { type, data: isDark ? dark : light }
}

/** The theme of the whole application. The settings announce a new choice by its place among the themes. */
export class ThemeCubit extends StateHolder<ThemeState> {
  constructor() {
    super(stateOf(typeAt(di.get(Preferences).getInt(choiceKey) ?? darkIndex)))
    phone.window.brightness.addListener(this.#onBrightness)
    bus.addEventHandler('preferences.app_theme_changed', this.#onChoice)
  }

  override close(): void {
    phone.window.brightness.removeListener(this.#onBrightness)
    bus.removeEventHandler('preferences.app_theme_changed', this.#onChoice)
    super.close()
  }

  /**
   * A field and not a method, so that `close` removes the very function that was added.
   */
  readonly #onBrightness = () => this.emit(stateOf(this.state.type))

  readonly #onChoice = ({ payload }: Event<number | undefined>) => {
    if (payload !== undefined) this.emit(stateOf(typeAt(payload)))
  }
}

/**
 * An index without a theme, such as -1, follows the phone.
 */
const typeAt = (index: number): TarnThemeTypes => tarnThemeTypes[index] ?? 'autoBrightness'
