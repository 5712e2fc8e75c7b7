import type { NetworkKind } from '#platform/network_state/network_state.ts'
import type { TelephonyReading } from '#platform/telephony/telephony.ts'

/** In the order in which they are shown. */
export const networkTransports = ['wifi', 'cellular', 'ethernet', 'vpn', 'bluetooth', 'other'] as const
export type NetworkTransport = (typeof networkTransports)[number]
export const phoneNetworkTypes = ['none', 'wifi', 'cellular', 'ethernet', 'vpn', 'other'] as const
export type PhoneNetworkType = (typeof phoneNetworkTypes)[number]

export interface MobileOperator {
  readonly name: string | undefined
  /** The numbers of its country and of its network. */
  readonly mcc: string | undefined
  readonly mnc: string | undefined
}

export interface CellularFacts {
  /** Where the phone is registered. */
  readonly network: MobileOperator
  /** Who issued the SIM. */
  readonly sim: MobileOperator
  readonly roaming: boolean | undefined
}

/** One reading of the phone's network; what could not be read is none. */
export interface PhoneNetwork {
  readonly transports: ReadonlySet<NetworkTransport> | undefined
  readonly cellular: CellularFacts | undefined
}

export function transportsOf(kinds: readonly NetworkKind[]): ReadonlySet<NetworkTransport> {
  const names = kinds.map(kind => (kind === 'mobile' ? 'cellular' : kind))
  return new Set(names.filter(name => name !== 'none'))
}

/** `code`: three digits for the country, then two or three for the network. */
export function mobileOperatorOf(code: string | undefined, name: string | undefined): MobileOperator {
  const [, mcc, mnc] = /^(\d{3})(\d{2,3})$/.exec(code?.trim() ?? '') ?? []
  return { name: name?.trim() || undefined, mcc, mnc }
}

export function cellularFactsOf(reading: TelephonyReading | undefined): CellularFacts | undefined {
  return (
    reading && {
      network: mobileOperatorOf(reading.networkOperator, reading.networkOperatorName),
      sim: mobileOperatorOf(reading.simOperator, reading.simOperatorName),
      roaming: reading.roaming,
    }
  )
}

/** The one that counts when there are several. */
export function phoneNetworkTypeOf(transports: ReadonlySet<NetworkTransport>): PhoneNetworkType {
  if (transports.size === 0) return 'none'
  return (['cellular', 'wifi', 'ethernet', 'vpn'] as const).find(type => transports.has(type)) ?? 'other'
}

export const typeOfNetwork = ({ transports }: PhoneNetwork): PhoneNetworkType | undefined =>
  transports && phoneNetworkTypeOf(transports)

export const usesVpn = ({ transports }: PhoneNetwork): boolean | undefined => transports?.has('vpn')

/** The reading for developers. */
export function phoneNetworkLines(network: PhoneNetwork): string[] {
  const { transports, cellular } = network
  const present = transports && networkTransports.filter(name => transports.has(name)).join(', ')
  const operatorText = ({ name, mcc, mnc }: MobileOperator) =>
    `${name ?? 'unknown'} ${mcc ?? '-'} ${mnc ?? '-'}`
  return [
    `type: ${typeOfNetwork(network) ?? 'unknown'}`,
    `transports: ${present === '' ? 'none' : (present ?? 'unknown')}`,
    `vpn: ${usesVpn(network) ?? 'unknown'}`,
    ...(cellular
      ? [
          `network operator: ${operatorText(cellular.network)}`,
          `sim operator: ${operatorText(cellular.sim)}`,
          `roaming: ${cellular.roaming ?? 'unknown'}`,
        ]
      : ['cellular: unknown']),
  ]
}
