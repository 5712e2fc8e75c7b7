/** What the name of a network interface says about its link. */
export type InterfaceKind = 'wifi' | 'mobile' | 'vpn' | 'cable' | 'other'

const prefixes: readonly [InterfaceKind, RegExp][] = [
  ['wifi', /^wl/i],
  ['mobile', /^(?:pdp_ip|rmnet|ccmni|wwan)/i],
  ['vpn', /^(?:utun|tun|tap|wg|ipsec|ppp|tailscale|zt)/i],
  ['cable', /^(?:eth|en)/i],
]

export const interfaceKindOf = (name: string): InterfaceKind =>
  prefixes.find(([, prefix]) => prefix.test(name))?.[0] ?? 'other'

const standardNames = [
  /^(?:en|eth|eno|wlan|ccmni|tun|utun|tap|wg|ipsec|ppp|tailscale|bridge)\d{1,3}$/,
  /^enp\d{1,3}s\d{1,3}(?:f\d{1,2})?$/,
  /^wlp\d{1,3}s\d{1,3}$/,
  /^(?:pdp_ip|awdl|llw)\d{1,2}$/,
  /^rmnet(?:_data)?\d{1,3}$/,
  /^lo\d{0,2}$/,
  /^(?:Ethernet|Wi-Fi|WLAN)(?: \d{1,3})?$/i,
]

/** The name, unless somebody chose it or it may hold an address. */
export const readStandardInterfaceName = (name: string): string | undefined =>
  standardNames.some(pattern => pattern.test(name)) ? name : undefined
