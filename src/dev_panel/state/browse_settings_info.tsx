/*
 * Lists which browse settings differ from their defaults, shows the genres chosen for the landing
 * page and can clear the browse settings. The comparison goes through a fixed table of names and
 * asks each field for its default value. Nothing is polled: the view follows both preference
 * objects and works everything out again when one of them changes.
 */
import { di } from '#common/service_locator.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { contentLanguagePair } from '#src/preferences/localization_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { messagesKey } from '#toolkit/views/message_host.tsx'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'

/**
 * Only settings named here are compared, so a new one must be added to be noticed. The order is
 * that of the list on screen.
 */
const names = [
  'includeHiddenItems',
  'orderAlbumsByDate',
  'orderArtistsByLastFirstName',
  'orderComposersByLastFirstName',
  'orderVariousArtistsAlbumsByAlbumTitle',
  'appTheme',
  'languageLocalizationPreferences',
  'contentLocalizationPreferences',
  'needsToRebuildPageCache',
] as const

/** A list of languages says which are on; their order doesn't matter here. */
function comparable(value: unknown): unknown {
  // Values other than lists are compared with `!==` as they are, which suits strings and booleans;
  // an object would count as changed unless it is the very same one.
  if (!Array.isArray(value)) return value
  // Two lists are never the same by `!==`, so each becomes one text with an entry like `<pair>
  // true` per language. Sorting takes the order out, and switching a language off still shows, as
  // `true` becomes `false`. `map` has made a new array, so sorting leaves the setting itself
  // alone.
  return value
    .map(({ source, language, enabled }) => `${contentLanguagePair({ source, language })} ${enabled}`)
    .sort()
    .join()
}

/** The names of those settings that are not what they were at first. */
export const changedSettings = (settings: BrowseSettings): string[] =>
  names.filter(name => comparable(settings[name]) !== comparable(settings.fields[name].defaultValue))

/** How the user has the library shown, as far as it isn't the usual way. */
export function BrowseSettingsInfo() {
  const { browseSettings, qobuzLandingPagePreferences } = di.get(PreferencesManager)
  useListenable(browseSettings)
  // The genres belong to another object than the settings, so it needs following of its own.
  useListenable(qobuzLandingPagePreferences)
  const messages = useInherited(messagesKey)
  const genreIds = qobuzLandingPagePreferences.filterGenreIds
  const changed = changedSettings(browseSettings)
  const clear = () => {
    // Called on the browse settings alone, not on the preferences that hold the genres.
    browseSettings.clear()
    messages?.show({ text: 'BrowseSettings cleared' })
  }
  return (
    <View style={{ gap: 8 }}>
      <PanelButton onTap={clear}>Clear BrowseSettings</PanelButton>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', columnGap: 8, rowGap: 6 }}>
        {genreIds.map(id => (
          <Text
            key={id}
            style={{ paddingHorizontal: 8, paddingVertical: 4, borderRadius: 8, borderWidth: 1 }}
          >
            {id}
          </Text>
        ))}
      </View>
      <ReadOut lines={['Full selected genres:', genreIds.join(', ')]} />
      <ReadOut
        lines={[
          `Overview: non-default fields: ${changed.length}`,
          ...(changed.length > 0 ? changed.map(name => `- ${name}`) : ['All fields equal to defaults']),
        ]}
      />
    </View>
  )
}
