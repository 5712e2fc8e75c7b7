import { isEqual } from '#common/equality.ts'

/** Request paths are appended to an endpoint as it stands. */
export const toBookEndpoint = (address: string): string => (address.endsWith('/') ? address : `${address}/`)

/** The endpoints of a server, each once, the one that answered last first. */
export class EndpointBook {
  readonly endpoints: readonly string[]

  constructor(addresses: readonly string[]) {
    if (addresses.length === 0) throw new RangeError('endpoints: is empty')
    this.endpoints = [...new Set(addresses.map(toBookEndpoint))]
  }

  /** After this one has answered. */
  succeeded(endpoint: string): EndpointBook {
    return new EndpointBook([endpoint, ...this.endpoints])
  }

  /** Drops what the cloud no longer lists, save the first, and puts what is new at the end. */
  afterDiscover(discovered: readonly string[]): EndpointBook {
    const listed = new Set(discovered.map(toBookEndpoint))
    const kept = this.endpoints.filter((endpoint, index) => index === 0 || listed.has(endpoint))
    return new EndpointBook([...kept, ...listed])
  }

  equals(other: unknown): boolean {
    return other instanceof EndpointBook && isEqual(this.endpoints, other.endpoints)
  }
}
