import { joinedUrl } from '#src/connectivity/http/http_env.ts'
import { imageEndpointOf, serverRequestAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { ServerUnreachableException } from '#src/connectivity/network/gate_exceptions.ts'

// What the bound server has is named "api:" and a path, since its endpoint may change at any time.
const prefix = 'api:'

/** Where requests to the server go; none while they can't. */
export const serverEndpointOf = (facts: Facts): string | undefined => serverRequestAnswer(facts).endpoint

/** None for something of the server when there is no endpoint. Any other address stays as it is. */
export function imageUrlUnder(address: string, endpoint: string | undefined): string | undefined {
  if (!address.startsWith(prefix)) return address
  return endpoint === undefined ? undefined : joinedUrl(endpoint, address.slice(prefix.length))
}

export const serverImageUrlOf = (address: string, facts: Facts): string | undefined =>
  imageUrlUnder(address, imageEndpointOf(facts))

/** The address for the player; a playlist comes as its text. Fails when the server can't be reached. */
export function serverPlaybackUrlOf(address: string, facts: Facts): string {
  const resolved = (part: string): string => {
    const url = imageUrlUnder(part, serverEndpointOf(facts))
    if (url === undefined) throw new ServerUnreachableException()
    return url
  }
  return address.startsWith('#EXTM3U')
    ? address.replace(/api:playback\/.*\.(ogg|opus)/g, resolved)
    : resolved(address)
}
