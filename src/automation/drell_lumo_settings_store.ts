import type { Preferences } from '#platform/preferences/preferences.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { Logger } from '#src/logging/logger.ts'
import {
  type DrellLumoBind,
  DrellLumoDefines,
  DrellLumoServerSettings,
  generateDrellLumoToken,
} from './drell_lumo_settings.ts'

const keys = {
  enabled: 'lumo_drell_server_enabled',
  port: 'lumo_drell_server_port',
  token: 'lumo_drell_server_token',
  bindLan: 'lumo_drell_server_bind_lan',
}
const logger = Logger.named('drell_lumo')
const usualPort = 9401
const usualCarPort = 9461

export interface DrellLumoSettingsSources {
  readonly preferences: Preferences
  readonly secrets?: Pick<SecureStorage, 'read' | 'write'>
  readonly defines?: DrellLumoDefines
  /** On such phones the server runs unless somebody says otherwise. */
  readonly isTestDevice?: boolean
}

/** Keeps the settings of the automation server, and knows which of them the launch has fixed. */
export class DrellLumoSettingsStore {
  readonly #preferences: Preferences
  readonly #secrets: Pick<SecureStorage, 'read' | 'write'>
  readonly #defines: DrellLumoDefines
  readonly #isTestDevice: boolean
  #token: string

  private constructor(sources: Required<DrellLumoSettingsSources>, token: string) {
    this.#preferences = sources.preferences
    this.#secrets = sources.secrets
    this.#defines = sources.defines
    this.#isTestDevice = sources.isTestDevice
    this.#token = token
  }

  /** Reads the token, which is then at hand. */
  static async load({
    preferences,
    secrets = new SecureStorage(),
    defines = new DrellLumoDefines(),
    isTestDevice = false,
  }: DrellLumoSettingsSources): Promise<DrellLumoSettingsStore> {
    const token = (await readToken(secrets)) || (await takeOpenToken(preferences, secrets)) || ''
    return new DrellLumoSettingsStore({ preferences, secrets, defines, isTestDevice }, token)
  }

  get storedEnabled(): boolean {
    return this.#preferences.getBool(keys.enabled) ?? this.#isTestDevice
  }
  get storedPort(): number {
    return this.#preferences.getInt(keys.port) ?? usualPort
  }
  get storedToken(): string {
    return this.#token
  }
  get storedBind(): DrellLumoBind {
    return this.#preferences.getBool(keys.bindLan) === false ? 'loopback' : 'lan'
  }

  /** Nobody has asked for the server: it runs because this is a test device. */
  get enabledByDefault(): boolean {
    return this.#isTestDevice && this.#defines.enabled === undefined && !this.#preferences.has(keys.enabled)
  }

  // Each fails when the value can't be kept, and may be read back all the same until the application ends.

  setStoredEnabled(value: boolean): Promise<void> {
    return this.#preferences.setBool(keys.enabled, value)
  }
  setStoredPort(value: number): Promise<void> {
    return this.#preferences.setInt(keys.port, value)
  }
  async setStoredToken(value: string): Promise<void> {
    this.#token = value
    await this.#secrets.write(keys.token, value)
  }
  setStoredBind(value: DrellLumoBind): Promise<void> {
    return this.#preferences.setBool(keys.bindLan, value === 'lan')
  }

  async generateAndPersistToken(): Promise<string> {
    const token = generateDrellLumoToken()
    await this.setStoredToken(token)
    return token
  }

  /** What is in force. */
  read(): DrellLumoServerSettings {
    const { enabled, port, token, bind, carPort, suppliedFields } = this.#defines
    return new DrellLumoServerSettings({
      enabled: enabled ?? this.storedEnabled,
      port: port ?? this.storedPort,
      token: token ?? this.storedToken,
      bind: bind ?? this.storedBind,
      carPort: carPort ?? usualCarPort,
      defines: suppliedFields,
    })
  }
}

async function readToken(secrets: Pick<SecureStorage, 'read'>): Promise<string | undefined> {
  try {
    return await secrets.read(keys.token)
  } catch (error) {
    logger.warning('The token of the automation server cannot be read', error)
    return undefined
  }
}

/** One that lies open among the preferences is still good, and belongs with the secrets. */
async function takeOpenToken(
  preferences: Preferences,
  secrets: Pick<SecureStorage, 'write'>,
): Promise<string | undefined> {
  const token = preferences.getText(keys.token)
  if (!token) return undefined
  try {
    await secrets.write(keys.token, token)
    await preferences.remove(keys.token)
  } catch (error) {
    logger.warning('The token of the automation server cannot be moved', error)
  }
  return token
}
