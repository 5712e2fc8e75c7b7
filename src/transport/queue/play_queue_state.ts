export type PlayQueueState = 'loading' | 'playing' | 'paused' | 'stopped'

/** `busy` while the queue is being changed. */
export type PlayQueueReadyState = 'busy' | 'ready'

/** Stored by position. */
export const loopModes = ['off', 'loopOne', 'loop'] as const
export type LoopMode = (typeof loopModes)[number]

/** `auto`: what follows or, when nothing does, everything. */
export type ClearMode = 'all' | 'auto' | 'upcoming'

/** Where an entry goes; `after` and `before` another one. */
export type InsertionPoint = 'start' | 'end' | 'after' | 'before'

/** Whether the engine went on by itself or somebody asked for it. */
export type NextTransitionType = 'automatic' | 'user'

/** What the play queue's users are told of failures. */
export type PlayQueueError = 'someTracksNotAvailableForPlayback' | 'startupFailure' | 'playbackFailure'
export type PlayQueueRetryValue = 'retrying' | 'noRetriesLeft' | 'nonRetryableError' | 'notApplicable'

/** What the engine's playing slot holds. */
export type TransportMode = 'Track' | 'InternetRadioChannel'
