import { randomBytes } from 'node:crypto'
import { isEqual } from '#common/equality.ts'

/** Whether the automation server can be reached from other machines. */
export type DrellLumoBind = 'lan' | 'loopback'
export const hosts: Readonly<Record<DrellLumoBind, string>> = { lan: '0.0.0.0', loopback: '127.0.0.1' }

/** What can be set at launch, so that it can't be changed on the screen. */
export type DrellLumoSettingField = 'enabled' | 'port' | 'token' | 'bind'

const leastTokenLength = 32
const highestPort = 65_535
const lowestOwnPort = 1024

export const generateDrellLumoToken = (): string => randomBytes(leastTokenLength / 2).toString('hex')
export const isAcceptableDrellLumoToken = (text: string): boolean => text.trim().length >= leastTokenLength

/** None for what isn't the number of a port. */
function portFrom(text: string): number | undefined {
  if (!/^\s*\d+\s*$/.test(text)) return undefined
  const port = Number(text)
  return port <= highestPort ? port : undefined
}

/** Without the ports that belong to the system. */
export function ownPortFrom(text: string): number | undefined {
  const port = portFrom(text)
  return port !== undefined && port >= lowestOwnPort ? port : undefined
}

export const portRange = [lowestOwnPort, highestPort] as const

const memberFrom = <T>(text: string, members: Readonly<Record<string, T>>): T | undefined => {
  const name = text.trim().toLowerCase()
  return Object.hasOwn(members, name) ? members[name] : undefined
}

/** What whoever launched the application says about the automation server. Texts that mean nothing count as none. */
export class DrellLumoDefines {
  readonly enabled: boolean | undefined
  readonly port: number | undefined
  readonly token: string | undefined
  readonly bind: DrellLumoBind | undefined
  readonly carPort: number | undefined

  /** `read` gives the text that belongs to a name. */
  constructor(read: (name: string) => string | undefined = () => undefined) {
    const text = (name: string) => read(`DRELL_LUMO_${name}`) ?? ''
    this.enabled = memberFrom(text('ENABLED'), { true: true, false: false })
    this.port = portFrom(text('PORT'))
    this.token = text('TOKEN') || undefined
    this.bind = memberFrom(text('BIND'), { lan: 'lan', loopback: 'loopback' } as const)
    this.carPort = portFrom(text('CAR_PORT'))
  }

  /** Whatever the others say holds. */
  overriddenBy(others: DrellLumoDefines): DrellLumoDefines {
    const said = Object.entries(others).filter(([, value]) => value !== undefined)
    return Object.assign(new DrellLumoDefines(), this, Object.fromEntries(said))
  }

  get suppliedFields(): ReadonlySet<DrellLumoSettingField> {
    const fields = ['enabled', 'port', 'token', 'bind'] as const
    return new Set(fields.filter(field => this[field] !== undefined))
  }
}

interface Values {
  readonly enabled: boolean
  readonly port: number
  /** Empty while there is none. */
  readonly token: string
  readonly bind: DrellLumoBind
  /** Kept free for a server for the car's screen. */
  readonly carPort: number
  /** What was set at launch. */
  readonly defines: ReadonlySet<DrellLumoSettingField>
}

/** The settings of the automation server that are in force. */
export class DrellLumoServerSettings implements Values {
  readonly enabled: boolean
  readonly port: number
  readonly token: string
  readonly bind: DrellLumoBind
  readonly carPort: number
  readonly defines: ReadonlySet<DrellLumoSettingField>

  constructor({ enabled, port, token, bind, carPort, defines }: Values) {
    this.enabled = enabled
    this.port = port
    this.token = token
    this.bind = bind
    this.carPort = carPort
    this.defines = defines
  }

  isDefineOverridden(field: DrellLumoSettingField): boolean {
    return this.defines.has(field)
  }

  equals(other: unknown): boolean {
    return other instanceof DrellLumoServerSettings && isEqual({ ...this }, { ...other })
  }

  /** For logs, which never have the token. */
  toString(): string {
    const { enabled, port, token, bind, carPort, defines } = this
    return `DrellLumoServerSettings(enabled: ${enabled}, port: ${port}, token: ${token ? 'set' : 'none'}, bind: ${bind}, carPort: ${carPort}, defines: ${[...defines].join()})`
  }
}
