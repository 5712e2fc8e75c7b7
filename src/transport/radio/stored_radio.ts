/*
 * Keeps the state of the radio in the preferences, so that it can go on after a restart. The
 * method store flattens the session, the wanted radio, the options and the unsent feedback into
 * single values and writes them if they differ from the last ones; load turns them back, partly by
 * filling the automatic radio and the feedback it is given, partly as its result. Both use the
 * same list of states, whose order is part of the stored format.
 */
import { di } from '#common/service_locator.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TarnRadioPreferences } from '#src/preferences/radio_preferences.ts'
import type { AutomaticRadio } from './automatic_radio.ts'
import { continueAfterFromJson, continueAfterToJson } from './continue_after.ts'
import type { RadioFeedback } from './radio_feedback.ts'
import type { RadioSeed } from './radio_seed.ts'
import type { RadioSession } from './radio_session.ts'

/** Stored by position. */
const tarnRadioStates = [
  'noSession',
  'startingSession',
  'sessionActive',
  'sessionExpired',
  'sessionStartFailed',
] as const
/**
 * The stored number is the index in the list, so a new state belongs at its end: put in front, it
 * would turn a stored 2 from sessionActive into startingSession.
 */
export type TarnRadioState = (typeof tarnRadioStates)[number]

export interface RadioOptions {
  /** A radio begins by itself when the queue has ended. */
  readonly autoRadio: boolean
  readonly limitToLibrary: boolean
  readonly filterExplicitContent: boolean
}

/** The session that is to be. It stays wanted while it runs. */
export interface WantedRadio {
  readonly seed: RadioSeed
  readonly profileId: string
  /** None when the user has asked for it. */
  readonly automatic?: {
    /** Somebody wished for it, whatever the options say. */
    readonly isContinuation: boolean
    /** Of the entry that it follows, as long as the queue is as it was then. */
    readonly afterHash: string
  }
}

interface RadioMemory {
  readonly options: RadioOptions
  readonly state: TarnRadioState
  readonly previousState: TarnRadioState
  readonly wanted: WantedRadio | undefined
  readonly session: RadioSession | undefined
  readonly itemTexts: readonly string[]
  readonly automatic: AutomaticRadio
  readonly feedback: RadioFeedback
}

/** The radio in the preferences. */
export class StoredRadio {
  readonly #preferences = di.get(PreferencesManager).tarnRadioPreferences
  #stored: string | undefined

  /** If anything has changed. */
  store({
    options,
    state,
    previousState,
    wanted,
    session,
    itemTexts,
    automatic,
    feedback,
  }: RadioMemory): void {
    // A failed start is stored as noSession, so it is not remembered as a failure after a restart.
    // Of the seed only the type and the object id are kept.
    const values: Partial<TarnRadioPreferences> = {
      limitToLibrary: options.limitToLibrary,
      filterExplicitContent: options.filterExplicitContent,
      autoRadioEnabled: options.autoRadio,
      sessionId: session?.id,
      state: tarnRadioStates.indexOf(state === 'sessionStartFailed' ? 'noSession' : state),
      prevState: tarnRadioStates.indexOf(previousState),
      sessionDescription: session?.description,
      sessionSupportsFeedback: session?.supportsFeedback ?? false,
      wantedRadioSessionType: wanted?.seed.type,
      wantedRadioSessionObjectId: wanted?.seed.objectId ?? '',
      profileId: wanted?.profileId ?? '',
      autoSessionFlag: wanted?.automatic !== undefined,
      autoSessionRefItemHash: wanted?.automatic?.afterHash ?? '',
      autoRadioEndedTransportItemId: automatic.endedDuringItemId,
      continueAfter: continueAfterToJson(automatic.wish),
      autoSessionContinues: wanted?.automatic?.isContinuation ?? false,
      pendingFeedbackPicked: feedback.picked,
      pendingFeedbackThumbs: feedback.thumbs,
      pendingFeedbackReject: feedback.reject,
      pendingEndSession: feedback.endedSessions,
      radioItems: [...itemTexts],
    }
    // The text is a snapshot, so a list that was changed in place is noticed too. A value that has
    // become undefined drops out of the text, which also makes it differ.
    const text = JSON.stringify(values)
    if (text === this.#stored) return
    this.#stored = text
    rrlog.fine('storing state')
    // Copies undefined values as well, which is how the id of a session that is gone gets cleared.
    Object.assign(this.#preferences, values)
  }

  /** Gives back to these what is theirs. */
  load({ automatic, feedback }: Pick<RadioMemory, 'automatic' | 'feedback'>) {
    const stored = this.#preferences
    automatic.restore(continueAfterFromJson(stored.continueAfter), stored.autoRadioEndedTransportItemId)
    feedback.picked = stored.pendingFeedbackPicked
    feedback.thumbs = stored.pendingFeedbackThumbs
    feedback.reject = stored.pendingFeedbackReject
    feedback.endedSessions = stored.pendingEndSession
    const { autoRadioEnabled: autoRadio, limitToLibrary, filterExplicitContent } = stored
    // A number outside the list gives sessionExpired for the state, but noSession for the one
    // before. The session comes as plain fields, even when its id is undefined, and its profile is
    // the one stored for the wanted radio.
    return {
      options: { autoRadio, limitToLibrary, filterExplicitContent } satisfies RadioOptions,
      state: tarnRadioStates[stored.state] ?? 'sessionExpired',
      previousState: tarnRadioStates[stored.prevState] ?? 'noSession',
      wanted: this.#wanted,
      session: {
        id: stored.sessionId,
        profileId: stored.profileId,
        supportsFeedback: stored.sessionSupportsFeedback,
        description: stored.sessionDescription,
      },
      itemTexts: stored.radioItems,
    }
  }

  /**
   * The type tells whether a radio was wanted at all; the other fields then hold empty strings or
   * false, which mean nothing by themselves.
   */
  get #wanted(): WantedRadio | undefined {
    const stored = this.#preferences
    const { wantedRadioSessionType: type, wantedRadioSessionObjectId: objectId, profileId } = stored
    if (!type) return undefined
    const automatic = {
      isContinuation: stored.autoSessionContinues,
      afterHash: stored.autoSessionRefItemHash,
    }
    // Spreading false adds no property, so a radio the user asked for comes back without
    // automatic, just as it was before.
    return { seed: { type, objectId }, profileId, ...(stored.autoSessionFlag && { automatic }) }
  }
}
