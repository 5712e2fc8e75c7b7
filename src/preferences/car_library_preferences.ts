import type { PlainMessage } from '#src/l10n/s.ts'
import { member } from '#src/preferences/preference_field.ts'
import { preferences } from '#src/preferences/preferences_namespace.ts'

/** How the lists of a car are sorted. */
export class CarLibraryPreferences extends preferences('CarLibraryPreferences', {
  albumSort: member(['alphabetical', 'recentlyAdded', 'mostPlayed'], 'alphabetical'),
  artistSort: member(['name', 'mostPlayed'], 'name'),
  playlistSort: member(['name', 'trackCount', 'length', 'dateModified'], 'name'),
}) {}

/** What people call them. */
export const carLibrarySortNames = {
  albumSort: {
    alphabetical: 'carLibrarySortAToZByArtist',
    recentlyAdded: 'recentlyAdded',
    mostPlayed: 'mostPlayed',
  },
  artistSort: { name: 'carLibrarySortAToZByName', mostPlayed: 'mostPlayed' },
  playlistSort: {
    name: 'carLibrarySortAToZByName',
    trackCount: 'trackCount',
    length: 'length',
    dateModified: 'dateModified',
  },
} as const satisfies Readonly<Record<string, Readonly<Record<string, PlainMessage>>>>
