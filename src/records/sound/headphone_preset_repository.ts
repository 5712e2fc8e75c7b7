import { environmentValue, isEnvironmentLoaded } from '#src/environment/env_config.ts'

/** Where the maker publishes the headphone presets. Threads without an environment make sound settings, but keep none. */
export const defaultHeadphonePresetRepositoryUrl = (): string =>
  (isEnvironmentLoaded() && environmentValue('HEADPHONE_PRESETS_BASE_URL')) || ''
