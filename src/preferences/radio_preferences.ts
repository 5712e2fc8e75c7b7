import { bool, int, jsonText, jsonTexts, member, optional, text, texts } from './preference_field.ts'
import { named, preferences } from './preferences_namespace.ts'
import { BoolFeedback, StringFeedback, TarnRadioDescription, TarnRadioType } from './radio_session_records.ts'

/** The radio as it was left, with what it still has to tell the server. */
export class TarnRadioPreferences extends preferences('TarnRadioPreferences', {
  limitToLibrary: bool(),
  filterExplicitContent: bool(),
  /** The radio goes on by itself when the queue has ended. */
  autoRadioEnabled: bool(true),
  sessionId: optional(text()),
  /** The position of a `TarnRadioState`, like the next. */
  state: int(),
  prevState: int(),
  sessionDescription: optional(jsonText(TarnRadioDescription)),
  sessionSupportsFeedback: bool(),
  wantedRadioSessionType: named('sessionWantedType', optional(member(TarnRadioType.options, 'artistRadio'))),
  wantedRadioSessionObjectId: named('sessionWantedObjectId', text()),
  profileId: text(),
  autoSessionFlag: bool(),
  autoSessionRefItemHash: text(),
  autoRadioEndedTransportItemId: text(),
  /** JSON that the radio writes and reads, like its items. */
  continueAfter: optional(text()),
  autoSessionContinues: bool(),
  pendingFeedbackPicked: jsonTexts(BoolFeedback),
  pendingFeedbackThumbs: jsonTexts(BoolFeedback),
  pendingFeedbackReject: jsonTexts(StringFeedback),
  /** Sessions that are still to be ended, oldest first. */
  pendingEndSession: texts(),
  radioItems: texts(),
}) {}
