/*
 * Turns one request to play something into a single analytics event and hands it to
 * `Analytics.report`. Priority and the from-here flag come from `playActionFacts` for the action,
 * the rest mostly from the caller. A flag that is false or absent goes in as undefined.
 */
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'

interface PlayActionDetails {
  readonly isPlayAll?: boolean
  /** From where everything was played. */
  readonly playAllBrowser?: string | undefined
  readonly isRadioSession?: boolean
  readonly isShuffle?: boolean
  readonly mixId?: string | undefined
}

class PlayActionAnalyticsEvent extends AnalyticsEvent {
  constructor(
    itemCount: number,
    itemType: string,
    action: PlayAction,
    profileId: string,
    { isPlayAll, playAllBrowser, isRadioSession, isShuffle, mixId }: PlayActionDetails,
  ) {
    // Shuffle is looked up here as well as taken from the caller, and either is enough:
    // `isShuffle: false` with an action whose facts say shuffle still reports true.
    const facts = playActionFacts[action]
    super('tarnmobile.play_action', {
      properties: {
        analytics_event_version: '1.0.0',
        profile_id: profileId,
        play_priority: facts.priority,
        item_type: itemType,
        is_shuffle: isShuffle || facts.isShuffle || undefined,
        is_from_here: facts.isFromHere || undefined,
        item_count: itemCount,
        mix_id: mixId,
        is_play_all: isPlayAll || undefined,
        play_all_browser: playAllBrowser,
        is_radio_session: isRadioSession || undefined,
      },
    })
  }
}

/** Somebody has asked for something to be played. */
export function reportPlayActionAnalyticsEvent(
  itemCount: number,
  itemType: string,
  action: PlayAction,
  profileId: string,
  details: PlayActionDetails = {},
): void {
  Analytics.report(new PlayActionAnalyticsEvent(itemCount, itemType, action, profileId, details))
}
