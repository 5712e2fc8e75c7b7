/*
 * Lists the known languages in a menu and applies the chosen one, first to the locale and then to
 * the browse settings. The current language is read from `LocaleManager` at each render, so a
 * choice ends by asking for another.
 */
import { useReducer } from 'react'
import { di } from '#common/service_locator.ts'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

/** Chooses the language of the screens. */
export function LanguageMenu() {
  const s = useS()
  // The count is never read; raising it renders the menu again, and `current` is then taken from
  // the new locale.
  const [, showChoice] = useReducer((count: number) => count + 1, 0)
  const languages = [...TranslationHelpers.languages].map(([identifier, title]) => ({ identifier, title }))
  // Without a locale, English is shown as selected.
  const current = LocaleManager.locale?.toString() ?? 'en'
  const choose = (code: string) => {
    const { browseSettings } = di.get(PreferencesManager)
    LocaleManager.setLocale(TranslationHelpers.localeFromString(code))
    browseSettings.preventDisablingUiLanguageAsLocalizationLanguage()
    browseSettings.onChangedUILanguageTo(code)
    showChoice()
    return code
  }
  return (
    <UiLogPoint itemDescription="Popup menu - select language">
      <PrimaryPopUpMenuButton
        title={inCapitals(s.language)}
        menuItems={languages}
        selectedItemIdentifier={current}
        choiceHandler={choose}
        automationId="settings_language_menu"
      />
    </UiLogPoint>
  )
}
