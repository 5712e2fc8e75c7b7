import { type PlayAction, playActionFromId, playActionId } from '#src/records/play_action.ts'
import { type FieldType, texts } from './preference_field.ts'
import { preferences } from './preferences_namespace.ts'

function actions(...absent: PlayAction[]): FieldType<PlayAction[]> {
  const ids = texts()
  return {
    kind: ids.kind,
    absent: () => [...absent],
    decode: (stored, skip) => ids.decode(stored, skip).map(playActionFromId),
    encode: value => value.map(playActionId),
  }
}

/** What menus offer for playing each kind of object, in their order. */
export class PlayActionPreferences extends preferences('PlayActionPreferences', {
  albumPlayActions: actions('playNow', 'addNext', 'queue', 'startRadio'),
  playlistPlayActions: actions('playNow', 'shuffle', 'addNext', 'queue'),
  trackPlayActions: actions('playNow', 'addNext', 'queue', 'startRadio'),
  artistPlayActions: actions('playNow', 'startRadio'),
}) {}
