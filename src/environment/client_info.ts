import { phone } from '#platform/phone.ts'
import { EnvConfig } from './env_config.ts'

/** The facts about this build and this phone that go to the maker's services and into the logs. */
export const ClientInfo = {
  get appName(): string {
    return EnvConfig.appName
  },
  get branch(): string {
    return EnvConfig.branch
  },
  get commit(): string {
    return EnvConfig.commit
  },
  get machineVersion(): number {
    return EnvConfig.machineVersion
  },
  get displayVersion(): string {
    return EnvConfig.displayVersion
  },
  async osVersion(): Promise<string> {
    return `Android ${(await phone.device.information()).osRelease}`
  },
  /** None when the phone gives this application no id. */
  async appInstallId(): Promise<string | undefined> {
    const id = await phone.device.id()
    return id === undefined ? undefined : `Android ${id}`
  },
  async hardwareBrand(): Promise<string | undefined> {
    return (await phone.device.information()).brand
  },
  async hardwareModel(): Promise<string | undefined> {
    return (await phone.device.information()).model
  },
  /** How the application describes itself when it asks for its remote values. */
  async toMap(): Promise<Record<string, unknown>> {
    return {
      platform: 'android',
      os: await ClientInfo.osVersion(),
      machineversion: ClientInfo.machineVersion,
      branch: ClientInfo.branch,
      appname: ClientInfo.appName,
    }
  },
}
