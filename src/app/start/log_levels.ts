import { TarnMobileEnvConfig } from '#src/environment/env_config.ts'
import { bus } from '#src/events/event_bus.ts'
import { logLevelFromString } from '#src/logging/logger.ts'
import { applyResolvedLogLevels, setFallbackLogLevel } from '#src/logging/logging_category.ts'

/** Sets how much is logged, now and whenever the remote values change. */
export function followLogLevels(): void {
  setFallbackLogLevel(logLevelFromString(TarnMobileEnvConfig.defaultLogLevel))
  bus.removeEventHandler('bits.updated', applyResolvedLogLevels)
  bus.addEventHandler('bits.updated', applyResolvedLogLevels)
  applyResolvedLogLevels()
}
