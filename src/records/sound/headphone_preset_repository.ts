import { environmentValue } from '#src/environment/env_config.ts'

/** Where the maker publishes the headphone presets. */
export const defaultHeadphonePresetRepositoryUrl = (): string =>
  environmentValue('HEADPHONE_PRESETS_BASE_URL') ?? ''
