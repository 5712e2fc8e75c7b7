import { MethodChannel, MissingPluginException } from '#platform/channels/method_channel.ts'
import { ChannelError } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import { Logger } from '#src/logging/logger.ts'
import { DrellLumoDefines, isAcceptableDrellLumoToken } from './drell_lumo_settings.ts'

const logger = Logger.named('drell_lumo')

/** Whether this phone belongs to a test laboratory. There is no sign yet by which such a phone is known. */
export const detectDrellLumoTestDevice = async (): Promise<boolean> => false

/** Says whether what is there for test devices holds for a phone that was taken for one, or not; until there is a sign, never. */
export const drellLumoTestDeviceGate = { isOpen: (_isTestDevice: boolean): boolean => false }

/** What the build says of the automation server, and over it what whoever launches a test device says. */
export async function resolveDrellLumoStartupDefines(isTestDevice: boolean): Promise<DrellLumoDefines> {
  return new DrellLumoDefines(environmentValue).overriddenBy(await readDrellLumoLaunchDefines(isTestDevice))
}

export async function readDrellLumoLaunchDefines(isTestDevice: boolean): Promise<DrellLumoDefines> {
  if (!drellLumoTestDeviceGate.isOpen(isTestDevice)) return new DrellLumoDefines()
  try {
    const channel = new MethodChannel('com.tarnhaus.tarn/drell_lumo_launch', phone.messenger)
    const extras = (await channel.invoke('launchExtras')) as ReadonlyMap<string, string> | undefined
    return drellLumoDefinesFromLaunchExtras(extras ?? new Map())
  } catch (error) {
    if (error instanceof MissingPluginException)
      logger.info('Drell Lumo launch extras unavailable: the engine has no launch channel')
    else if (error instanceof ChannelError)
      logger.warning(`Drell Lumo launch extras unreadable: ${error.code}`)
    else throw error
    return new DrellLumoDefines()
  }
}

/** A token that is too short to keep anybody out counts as none. */
export const drellLumoDefinesFromLaunchExtras = (extras: ReadonlyMap<string, string>): DrellLumoDefines =>
  new DrellLumoDefines(name => {
    const text = extras.get(name)
    return name !== 'DRELL_LUMO_TOKEN' || isAcceptableDrellLumoToken(text ?? '') ? text : undefined
  })

/** Whether the automation server may run, and for whom. */
export type DrellLumoServerAccess =
  | 'closed'
  /** For whom the settings say. */
  | 'anyBind'
  /** For this phone alone. */
  | 'loopbackOnly'
  /** The same, where the token was given at launch. No rule says so yet. */
  | 'loopbackWithLaunchToken'

export interface AccessFacts {
  readonly devModalEnabled: boolean
  readonly enabled: boolean
  /** Nobody has asked for the server. */
  readonly enabledByDefault: boolean
  readonly isTestDevice: boolean
}

export function drellLumoServerAccess(facts: AccessFacts): DrellLumoServerAccess {
  const { devModalEnabled, enabled, enabledByDefault, isTestDevice } = facts
  if (!enabled || !devModalEnabled) return 'closed'
  return enabledByDefault || drellLumoTestDeviceGate.isOpen(isTestDevice) ? 'loopbackOnly' : 'anyBind'
}
