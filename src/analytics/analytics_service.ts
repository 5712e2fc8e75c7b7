import type { AnalyticsEvent } from './analytics_event.ts'

/** The maker's service that takes the events. */
export interface AnalyticsServiceProxy {
  /** True once it has taken the batch. Never fails. */
  submitEvents(events: readonly AnalyticsEvent[]): Promise<boolean>
}
