/**
 * What the play queue is doing; loading while a pause is wanted counts as `paused`.
 */
export type PlayQueueState = 'stopped' | 'playing' | 'paused' | 'loading'
