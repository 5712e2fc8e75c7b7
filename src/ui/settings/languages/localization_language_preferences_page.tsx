/*
 * Fits the language preferences to the shared list page and keeps them sorted, both when they are
 * shown and when they are stored. Each change is written to the browse settings at once; leaving
 * the page is announced by an event.
 */
import { useEffect, useReducer } from 'react'
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  displayLanguage,
  sortLanguageLocalizationPreferences,
} from '#src/preferences/localization_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { PreferenceListPage } from './preference_list_page.tsx'

/** In which languages names and titles are wanted. The library goes by it once the page has gone. */
export function LocalizationLanguagePreferencesPage() {
  const s = useS()
  const { browseSettings } = di.get(PreferencesManager)
  // The page doesn't listen to the browse settings, so it has to ask for a render after its own
  // change, or the old order would stay on screen.
  const [, showChange] = useReducer((changes: number) => changes + 1, 0)
  // The inner function is the effect's cleanup. With the empty list it runs on unmounting, not
  // after each change.
  useEffect(() => () => bus.emit(new Event('preferences.localization_language_preferences_page_left')), [])
  return (
    <PreferenceListPage
      pageName="Language localization preferences"
      title={s.languagesPreferencesForNames}
      automationIdPrefix="settings_language_prefs"
      description={s.languagesPreferencesPageDescription}
      preferences={sortLanguageLocalizationPreferences(browseSettings.languageLocalizationPreferences)}
      keyOf={({ language }) => language}
      nameOf={displayLanguage}
      titleOf={preference => (
        <BodyText
          bodyTextType="bodyText1"
          colorId={preference.allowModification ? undefined : colorIds.unavailableTitle}
          automationId="settings_language_preference_label"
        >
          {displayLanguage(preference)}
        </BodyText>
      )}
      itemAutomationId="settings_language_preference"
      onChanged={preferences => {
        // A drag can drop a language where sorting won't leave it. Sorting before storing keeps
        // the stored order equal to the one shown.
        browseSettings.languageLocalizationPreferences = sortLanguageLocalizationPreferences(preferences)
        showChange()
      }}
    />
  )
}
