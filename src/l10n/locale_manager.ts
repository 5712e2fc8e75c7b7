import { unawaited } from '#common/failures.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { Locale } from './locale.ts'
import { TranslationHelpers } from './translation_helpers.ts'

/** The language of the screens has changed. */
class AppLocaleChangeEvent extends Event<Locale> {
  constructor(locale: Locale) {
    super('app.locale.changed', locale)
  }
}

/** See `LocaleManager`. */
export class LocaleManagerImpl {
  #locale: Locale | undefined

  /** The language of the screens; none until the user has chosen one. */
  get locale(): Locale | undefined {
    return this.#locale
  }

  /** Takes over what was chosen before. A language that is set already stays. */
  initializeLocale(): void {
    this.#locale ??= TranslationHelpers.loadLocalePrefs()
  }

  setLocale(locale: Locale): void {
    unawaited(TranslationHelpers.storeLocalePrefs(locale), 'storing the locale')
    this.#locale = locale
    bus.emit(new AppLocaleChangeEvent(locale))
  }
}

export const LocaleManager = new LocaleManagerImpl()
