/** The older choices of how to play, from before there were presets. Preferences store their positions. */

export const volumeLevelTypes = ['off', 'album', 'track', 'auto'] as const
export type VolumeLevelType = (typeof volumeLevelTypes)[number]

export const legacyDsdPlaybackStrategies = ['convertToPcm', 'dop', 'dcs'] as const
export type LegacyDsdPlaybackStrategy = (typeof legacyDsdPlaybackStrategies)[number]

/** How the settings page calls its choices. */
export const volumeLevelTypeIdentifier = (type: VolumeLevelType) => `VolumeLeveling.${type}` as const
export const legacyDsdPlaybackStrategyIdentifier = (strategy: LegacyDsdPlaybackStrategy) =>
  `DsdPlaybackStrategy.${strategy}` as const
