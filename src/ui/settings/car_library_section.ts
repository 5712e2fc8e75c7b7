import type { S } from '#src/l10n/s.ts'
import type { CarLibraryPreferences } from '#src/preferences/car_library_preferences.ts'
import { choiceFor } from './preference_rows.ts'
import type { SettingsItem } from './settings_item.ts'

export const carLibrarySettingsItems = (s: S, preferences: CarLibraryPreferences): SettingsItem[] => [
  { type: 'header', section: 'carLibrary' },
  choiceFor(
    preferences,
    'albumSort',
    [
      ['alphabetical', s.carLibrarySortAToZByArtist],
      ['recentlyAdded', s.recentlyAdded],
      ['mostPlayed', s.mostPlayed],
    ],
    { id: 'car_library_album_sort', title: s.albums },
  ),
  choiceFor(
    preferences,
    'artistSort',
    [
      ['name', s.carLibrarySortAToZByName],
      ['mostPlayed', s.mostPlayed],
    ],
    { id: 'car_library_artist_sort', title: s.artists },
  ),
  choiceFor(
    preferences,
    'playlistSort',
    [
      ['name', s.carLibrarySortAToZByName],
      ['trackCount', s.trackCount],
      ['length', s.length],
      ['dateModified', s.dateModified],
    ],
    { id: 'car_library_playlist_sort', title: s.playlists },
  ),
]
