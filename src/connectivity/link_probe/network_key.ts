import { isIPv4, isIPv6 } from 'node:net'
import * as z from 'zod'
import {
  type PhoneNetwork,
  phoneNetworkTypes,
  typeOfNetwork,
  usesVpn,
} from '#src/connectivity/phone_network/phone_network.ts'
import type { PublicAddress } from './link_answers.ts'

export interface HostPort {
  /** Of IPv6 without its brackets. */
  readonly host: string
  readonly port: number
}

/** Reads "203.0.113.7:4242" or "[2001:db8::1]:443". */
export function parseHostPort(text: string | undefined): HostPort | undefined {
  const [, bracketed, plain, digits] = /^(?:\[(.+)\]|(?!\[\])([^:]+)):(\d+)$/s.exec(text ?? '') ?? []
  const host = bracketed ?? plain
  const port = Number(digits)
  return host !== undefined && port <= 65_535 ? { host, port } : undefined
}

/** Tells one network that the phone is on from others. It is stored as it stands. */
export const NetworkKey = z.object({
  type: z.enum(phoneNetworkTypes),
  vpn: z.boolean(),
  publicV4: z.string().nullable(),
  /** The part that all devices of a household share. */
  publicV6Prefix: z.string().nullable(),
})
export type NetworkKey = z.infer<typeof NetworkKey>

/** None without a network. */
export function networkKeyOf(
  network: PhoneNetwork,
  { publicV4, publicV6 }: PublicAddress,
): NetworkKey | undefined {
  const type = typeOfNetwork(network)
  if (type === undefined || type === 'none') return undefined
  const host = parseHostPort(publicV4)?.host
  return {
    type,
    vpn: usesVpn(network) === true,
    publicV4: host !== undefined && isIPv4(host) ? host : null,
    publicV6Prefix: prefixOf(parseHostPort(publicV6)?.host) ?? null,
  }
}

function prefixOf(host: string | undefined): string | undefined {
  if (host === undefined || !isIPv6(host)) return undefined
  // An URL writes each group in its shortest form.
  const address = URL.parse(`http://[${host}]/`)?.hostname.slice(1, -1)
  if (address === undefined) return undefined
  const [start = [], end = []] = address.split('::').map(part => part.split(':').filter(Boolean))
  const zeros = new Array<string>(8 - start.length - end.length).fill('0')
  return `${[...start, ...zeros, ...end].slice(0, 4).join(':')}::/64`
}
