import { member } from '#src/preferences/preference_field.ts'
import { preferences } from '#src/preferences/preferences_namespace.ts'

/** How the lists of a car are sorted. */
export class CarLibraryPreferences extends preferences('CarLibraryPreferences', {
  albumSort: member(['alphabetical', 'recentlyAdded', 'mostPlayed'], 'alphabetical'),
  artistSort: member(['name', 'mostPlayed'], 'name'),
  playlistSort: member(['name', 'trackCount', 'length', 'dateModified'], 'name'),
}) {}
