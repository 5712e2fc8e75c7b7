import type { S } from '#src/l10n/s.ts'
import { type CarLibraryPreferences, carLibrarySortNames } from '#src/preferences/car_library_preferences.ts'
import { choiceFor } from './preference_rows.ts'
import type { SettingsItem } from './settings_item.ts'

export function carLibrarySettingsItems(s: S, preferences: CarLibraryPreferences): SettingsItem[] {
  const sortChoice = (field: keyof typeof carLibrarySortNames, id: string, title: string) => {
    const names = Object.entries(carLibrarySortNames[field])
    return choiceFor<typeof field, string>(
      preferences,
      field,
      names.map(([sort, name]) => [sort, s[name]]),
      { id, title },
    )
  }
  return [
    { type: 'header', section: 'carLibrary' },
    sortChoice('albumSort', 'car_library_album_sort', s.albums),
    sortChoice('artistSort', 'car_library_artist_sort', s.artists),
    sortChoice('playlistSort', 'car_library_playlist_sort', s.playlists),
  ]
}
