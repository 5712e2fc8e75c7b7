/** The older choices of how to play, from before there were presets. Preferences store their positions. */

export const volumeLevelTypes = ['off', 'album', 'track', 'auto'] as const

export const legacyDsdPlaybackStrategies = ['convertToPcm', 'dop', 'dcs'] as const
