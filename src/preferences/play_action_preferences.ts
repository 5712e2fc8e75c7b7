/*
 * Keeps ordered lists of play actions in the store as lists of their ids. Each field wraps the
 * plain text-list type and converts between id and action on reading and writing.
 */
import { type PlayAction, playActionFromId, playActionId } from '#src/records/play_action.ts'
import { type FieldType, texts } from './preference_field.ts'
import { preferences } from './preferences_namespace.ts'

function actions(...absent: PlayAction[]): FieldType<PlayAction[]> {
  const ids = texts()
  return {
    kind: ids.kind,
    // A new array for each read, so a caller that changes its list leaves the default alone.
    absent: () => [...absent],
    decode: (stored, skip) => ids.decode(stored, skip).map(playActionFromId),
    encode: value => value.map(playActionId),
  }
}

/**
 * Shared by tracks within albums and playlists; trackPlayActions has no 'playFromHere'.
 */
const trackActions = ['playFromHere', 'playNow', 'addNext', 'queue', 'startRadio'] as const

/** What menus offer for playing each kind of object, in their order. */
export class PlayActionPreferences extends preferences('PlayActionPreferences', {
  albumPlayActions: actions('playNow', 'addNext', 'queue', 'startRadio'),
  albumTrackPlayActions: actions(...trackActions),
  playlistPlayActions: actions('playNow', 'shuffle', 'addNext', 'queue'),
  playlistTrackPlayActions: actions(...trackActions),
  trackPlayActions: actions('playNow', 'addNext', 'queue', 'startRadio'),
  compositionPlayActions: actions('playNow', 'addNext', 'queue'),
  artistPlayActions: actions('playNow', 'startRadio'),
}) {}
