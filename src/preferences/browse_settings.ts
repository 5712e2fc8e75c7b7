import { bus, Event } from '#src/events/event_bus.ts'
import type { Locale } from '#src/l10n/locale.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import { albumDateOrders, type OrderAlbumsByDate } from '#src/preferences/album_date_order.ts'
import {
  ContentLocalizationPreference,
  contentLanguagePair,
  defaultContentLocalizationPreferences,
  defaultLanguageLocalizationPreferences,
  fromContentLanguagePair,
  LanguageLocalizationPreference,
  presentContentLocalizationPreferences,
  presentLanguageLocalizationPreferences,
} from '#src/preferences/localization_preferences.ts'
import { bool, type FieldType, int, jsonTexts, memberIndex } from '#src/preferences/preference_field.ts'
import { notifying, preferences } from '#src/preferences/preferences_namespace.ts'

/** The same type, read through a function. */
const readThrough = <V>(type: FieldType<V>, present: (stored: V) => V): FieldType<V> => ({
  ...type,
  decode: (stored, skip) => present(type.decode(stored, skip)),
})

const announceTheme = (theme: number) => bus.emit(new Event('preferences.app_theme_changed', theme))

/** What the server must know to order and translate what it sends. */
export interface BrowseSettingsJson {
  readonly orderAlbumsByDate: OrderAlbumsByDate
  readonly orderArtistsByLastFirstName: boolean
  readonly orderComposersByLastFirstName: boolean
  readonly orderVariousArtistsAlbumsByAlbumTitle: boolean
  readonly includeHiddenItems: boolean
  readonly localizationLanguages: readonly string[]
  readonly localizationContentSources: readonly string[]
  readonly uiLanguage: string
}

/** How the user wants to see the library. */
export class BrowseSettings extends preferences('BrowseSettings', {
  orderAlbumsByDate: notifying(memberIndex(albumDateOrders, 'originalReleaseDate')),
  orderArtistsByLastFirstName: notifying(bool()),
  orderComposersByLastFirstName: notifying(bool(true)),
  orderVariousArtistsAlbumsByAlbumTitle: notifying(bool(true)),
  includeHiddenItems: notifying(bool()),
  folderBrowserDisplaysCoverArt: notifying(bool(true)),
  /** The position of a `TarnThemeTypes`; at first the dark one. */
  appTheme: {
    type: int(2),
    onSet: (_, theme) => announceTheme(theme),
  },
  languageLocalizationPreferences: {
    key: 'localizations',
    type: readThrough(
      jsonTexts(LanguageLocalizationPreference, defaultLanguageLocalizationPreferences),
      presentLanguageLocalizationPreferences,
    ),
    onSet: () => bus.emit(new Event('preferences.localization_language_preferences_changed')),
  },
  /** Stays set until a rebuild has succeeded. */
  needsToRebuildPageCache: bool(true),
  contentLocalizationPreferences: notifying(
    readThrough(
      jsonTexts(ContentLocalizationPreference, defaultContentLocalizationPreferences),
      presentContentLocalizationPreferences,
    ),
    'contentPrefs',
  ),
}) {
  /** Until sources are chosen, those in the language of the screens come first. */
  startWithUiLanguage(): void {
    const locale = this.#locale
    if (!locale || this.store.has(this.fields.contentLocalizationPreferences.key)) return
    const { languageCode, scriptCode } = locale
    this.onChangedUILanguageTo(scriptCode ? `${languageCode}-${scriptCode}` : languageCode)
  }

  /** Puts the sources in this language first, and turns them on. */
  onChangedUILanguageTo(identifier: string): void {
    const pairs = TranslationHelpers.wikipediaContentSourcesForLanguageIdentifier(identifier)
    this.contentLocalizationPreferences = [
      ...pairs.map(pair => fromContentLanguagePair(pair, true)),
      ...this.contentLocalizationPreferences.filter(
        preference => !pairs.includes(contentLanguagePair(preference)),
      ),
    ]
  }

  /** Names and titles always come in the language of the screens too, where it is offered. */
  preventDisablingUiLanguageAsLocalizationLanguage(): void {
    const uiLanguage = this.#uiLanguage.toLowerCase()
    this.languageLocalizationPreferences = this.languageLocalizationPreferences.map(
      ({ language, enabled }) => ({
        language,
        enabled: enabled || language === uiLanguage,
        allowModification: language !== uiLanguage,
      }),
    )
  }

  override clear(): void {
    super.clear()
    announceTheme(this.appTheme)
    this.notifyListeners()
  }

  /** Goes with every request for pages, radio and synchronisation. */
  toJSON(): BrowseSettingsJson {
    return {
      orderAlbumsByDate: this.orderAlbumsByDate,
      orderArtistsByLastFirstName: this.orderArtistsByLastFirstName,
      orderComposersByLastFirstName: this.orderComposersByLastFirstName,
      orderVariousArtistsAlbumsByAlbumTitle: this.orderVariousArtistsAlbumsByAlbumTitle,
      includeHiddenItems: this.includeHiddenItems,
      localizationLanguages: this.languageLocalizationPreferences
        .filter(({ enabled }) => enabled)
        .map(({ language }) => TranslationHelpers.localeFromString(language).toLanguageTag()),
      localizationContentSources: this.contentLocalizationPreferences
        .filter(({ enabled }) => enabled)
        .map(contentLanguagePair),
      uiLanguage: this.#uiLanguage,
    }
  }

  /** Worker threads have none of their own, but the store has what was chosen. */
  get #locale(): Locale | undefined {
    return LocaleManager.locale ?? TranslationHelpers.loadLocalePrefs(this.store)
  }

  get #uiLanguage(): string {
    return this.#locale?.toLanguageTag() ?? 'en'
  }
}
