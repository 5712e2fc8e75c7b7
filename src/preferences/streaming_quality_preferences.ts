import { StreamingQualityLevel, StreamingQualityMode } from '#src/records/streaming_quality_level.ts'
import { member } from './preference_field.ts'
import { notifying, preferences } from './preferences_namespace.ts'

/** The two levels count in manual mode alone, and outlast the automatic one. */
export class StreamingQualityPreferences extends preferences('StreamingQualityPreferences', {
  mode: notifying(member(StreamingQualityMode.options, 'auto')),
  wifiQuality: notifying(member(StreamingQualityLevel.options, 'original')),
  mobileQuality: notifying(member(StreamingQualityLevel.options, 'lossyHigh')),
}) {}
