import type { S } from '#src/l10n/s.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { NavigatorKey } from '#toolkit/views/navigator.tsx'
import { choiceFor, switchFor } from './preference_rows.ts'
import { type SettingsItem, separated } from './settings_item.ts'

/** `column` leads to where pages open beside the settings, while there is such a place. */
export function browsingSection(
  context: ViewContext,
  s: S,
  settings: BrowseSettings,
  column: NavigatorKey,
): SettingsItem[] {
  const rows: SettingsItem[] = [
    choiceFor(
      settings,
      'appTheme',
      [
        [2, s.themeDark],
        [1, s.themeLight],
        [0, s.themeAuto],
      ],
      { id: 'app_theme', title: s.theme },
    ),
    switchFor(settings, 'includeHiddenItems', {
      id: 'include_hidden_items',
      title: s.showHiddenTracksAndAlbums,
    }),
    switchFor(settings, 'folderBrowserDisplaysCoverArt', {
      id: 'folder_browser_displays_cover_art',
      title: s.folderBrowserDisplaysCoverArt,
    }),
    choiceFor(
      settings,
      'orderAlbumsByDate',
      [
        ['originalReleaseDate', s.originalReleaseDate],
        ['releaseDate', s.releaseDate],
      ],
      { id: 'order_albums_by_date', title: s.albumDatesForSorting },
    ),
    choiceFor(
      settings,
      'orderArtistsByLastFirstName',
      [
        [false, s.firstName],
        [true, s.lastName],
      ],
      { id: 'order_artists_by_last_first_name', title: s.nameForArtistSorting },
    ),
    choiceFor(
      settings,
      'orderComposersByLastFirstName',
      [
        [false, s.firstName],
        [true, s.lastName],
      ],
      { id: 'order_composers_by_last_first_name', title: s.nameForComposerSorting },
    ),
    choiceFor(
      settings,
      'orderVariousArtistsAlbumsByAlbumTitle',
      [
        [true, s.useAlbumTitle],
        [false, s.useVariousArtists],
      ],
      { id: 'order_various_artists_albums_by_album_title', title: s.nameForCompilationSorting },
    ),
    {
      type: 'secondaryLink',
      id: 'editorial_sources',
      title: s.editorialSources,
      value: s.edit,
      linkAutomationId: 'settings_editorial_sources_edit',
      onTap: () => Navigate.contentLocalizationPreferences(context, { navigator: column.current }),
    },
    {
      type: 'secondaryLink',
      id: 'languages_preferences_for_names',
      title: s.languagesPreferencesForNames,
      value: s.edit,
      linkAutomationId: 'settings_language_prefs_edit',
      onTap: () => Navigate.languageLocalizationPreferences(context, { navigator: column.current }),
    },
  ]
  return [{ type: 'header', section: 'browsing' }, ...separated(rows)]
}
