import { Event } from '#src/events/event_bus.ts'

export interface OfflineTrackCounts {
  readonly missing: number
  readonly total: number
}

/** The phone goes on with what a server zone played, but can't play all of it without the server. */
export class ContinueListeningOfflineTracksEvent extends Event<OfflineTrackCounts> {
  constructor(counts: OfflineTrackCounts) {
    super('continueListening.offlineTracks', counts)
  }
}
