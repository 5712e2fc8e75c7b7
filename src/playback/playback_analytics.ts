import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { type ZoneFacts, zoneProperties } from './zone_properties.ts'

export const PlaybackAnalytics = {
  /** How long the start of a track took, with what was measured on the way. */
  reportPlaybackStartup(zone: ZoneFacts, measured: AnalyticsProperties): void {
    const properties = { ...zoneProperties(zone), ...measured }
    Analytics.report(new AnalyticsEvent('tarnmobile.playback_startup_time', { properties }))
  },
}
