/*
 * Fits the preferences for content sources to the shared list page: it says how a source is keyed,
 * named and drawn, and writes the changed list back to the browse settings. It keeps no copy of
 * its own, so what is shown is what the settings hold.
 */
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  type ContentLocalizationPreference,
  contentLanguagePair,
  displayContentTitle,
  displayLanguage,
} from '#src/preferences/localization_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { PreferenceListPage } from './preference_list_page.tsx'

/** From where reviews, biographies and the like may come. */
export function ContentLocalizationPreferencesPage() {
  const s = useS()
  const { browseSettings } = di.get(PreferencesManager)
  // Renders the page again when the settings report a change, including one made here.
  useListenable(browseSettings)
  return (
    <PreferenceListPage
      pageName="Content localization preferences"
      title={s.editorialSources}
      automationIdPrefix="settings_editorial_sources"
      description={s.editorialSourcesPageDescription}
      preferences={browseSettings.contentLocalizationPreferences}
      keyOf={contentLanguagePair}
      nameOf={displayContentTitle}
      titleOf={preference => <Source preference={preference} />}
      itemAutomationId="settings_editorial_source"
      onChanged={preferences => {
        // The list comes back whole and is stored in just the order the user gave it, without
        // sorting.
        browseSettings.contentLocalizationPreferences = preferences
      }}
    />
  )
}

function Source({ preference }: { preference: ContentLocalizationPreference }) {
  // A source that can't be modified is greyed in both of its lines; undefined leaves the text its
  // usual colour.
  const colorId = preference.allowModification ? undefined : colorIds.unavailableTitle
  return (
    <View>
      <BodyText bodyTextType="bodyText3" colorId={colorId} automationId="settings_editorial_source_label">
        {displayLanguage(preference).toLocaleUpperCase()}
      </BodyText>
      <BodyText bodyTextType="bodyText1" colorId={colorId}>
        {displayContentTitle(preference)}
      </BodyText>
    </View>
  )
}
