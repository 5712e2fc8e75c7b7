import { readFile } from 'node:fs/promises'
import { parseEnv } from 'node:util'
import { assetPath } from '#assets/asset.ts'

/** A fact was asked for before the environment file had been loaded. */
class EnvironmentNotInitializedError extends Error {
  override name = 'EnvironmentNotInitializedError'
}

let environment: ReadonlyMap<string, string> | undefined

/**
 * Loads the asset ".env". What whoever started the phone says in `LUMO_ENVIRONMENT`, a JSON object, comes on top: where
 * the development server listens is known only then.
 */
export async function loadEnvironment(): Promise<void> {
  const entries = parseEnv(await readFile(assetPath('assets/.env'), 'utf8'))
  if (Object.keys(entries).length === 0) throw new Error('The environment file is empty')
  setEnvironment({ ...entries, ...JSON.parse(process.env['LUMO_ENVIRONMENT'] || '{}') })
}

/** Gives the environment directly; none makes it unloaded again. */
export function setEnvironment(entries: Record<string, string> | undefined): void {
  environment = entries && new Map(Object.entries(entries))
}

/** Not in threads that have no use for it. */
export const isEnvironmentLoaded = (): boolean => environment !== undefined

/** The text of any key, or none when the file doesn't have it. */
export function environmentValue(key: string): string | undefined {
  if (!environment)
    throw new EnvironmentNotInitializedError(`${key} was read before the environment was loaded`)
  return environment.get(key)
}

function switchValue(key: string, fallback: boolean): boolean {
  const text = environmentValue(key)
  return text === 'true' || (text !== 'false' && fallback)
}

/** What this build is. */
export const EnvConfig = {
  get appName(): string {
    return environmentValue('APP_NAME') ?? ''
  },
  get branch(): string {
    return environmentValue('BRANCH') ?? ''
  },
  get commit(): string {
    return environmentValue('COMMIT') ?? ''
  },
  get machineVersion(): number {
    const text = environmentValue('MACHINE_VERSION') ?? '0'
    if (!/^\s*[+-]?\d+\s*$/.test(text))
      throw new SyntaxError(`MACHINE_VERSION is not a whole number: ${text}`)
    return Number(text)
  },
  get displayVersion(): string {
    return environmentValue('DISPLAY_VERSION') ?? String(EnvConfig.machineVersion)
  },
  get showBranchName(): boolean {
    return environmentValue('SHOW_BRANCH_NAME') === 'true'
  },
}

/** What this build logs and reports. */
export const TarnMobileEnvConfig = {
  /** The name of a level. */
  get defaultLogLevel(): string {
    return environmentValue('DEFAULT_LOG_LEVEL') ?? 'SEVERE'
  },
  get enableLocalLogging(): boolean {
    return switchValue('ENABLE_LOCAL_LOGGING', false)
  },
  get enableRemoteLogging(): boolean {
    return switchValue('ENABLE_REMOTE_LOGGING', true)
  },
  get enableLocalErrorReporting(): boolean {
    return switchValue('ENABLE_LOCAL_ERROR_REPORTING', false)
  },
  get enableRemoteErrorReporting(): boolean {
    return switchValue('ENABLE_REMOTE_ERROR_REPORTING', true)
  },
}
