/** Who wanted a synchronisation, by the words that the journal writes. */
export const syncCauses = {
  /** The user reloaded a page. */
  pull: 'pull',
  /** A page loaded by itself. */
  pageLoad: 'page_load',
  /** The user edited the library. */
  edit: 'edit',
  /** The application came to the foreground. */
  appResume: 'app_resume',
  languageChange: 'language_change',
  onboarding: 'onboarding',
  developer: 'developer',
  /** Downloads were removed. */
  download: 'download',
  other: 'other',
} as const
export type SyncCause = keyof typeof syncCauses

/** What has become of a wish to synchronise, by the words that the journal writes. */
export const syncOutcomes = {
  /** It waits until nothing that matters more is loading. */
  deferred: 'deferred',
  /** It waits for the end of the run under way. */
  queuedWhileRunning: 'queued_while_running',
  running: 'running',
  succeeded: 'succeeded',
  failed: 'failed',
  /** The `Core` ended before it began. */
  cancelled: 'cancelled',
} as const
export type SyncOutcome = keyof typeof syncOutcomes

export type SyncFailureReason = 'insufficientStorage' | 'outOfMemory' | 'other'
