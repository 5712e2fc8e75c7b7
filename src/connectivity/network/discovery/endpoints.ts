/** The address as it can be used, or none. Repairs a host that came in double square brackets. */
export function usableEndpoint(address: string): string | undefined {
  const repaired = address.replace(/^(https?:\/\/)\[\[(.*)\]\]/, '$1[$2]')
  const url = URL.parse(repaired)
  const isUsable = /^https?:\/\/[^/\\]/i.test(repaired) && url !== null && url.port !== '0'
  return isUsable ? repaired : undefined
}

/**
 * Hellos go out to all of them, again and again. A computer with many containers has dozens, of which one may be the way to
 * it.
 */
const mostEndpoints = 100

/** The first usable ones among whatever a record lists, in order. */
export function usableEndpoints(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return list
    .map(item => (typeof item === 'string' ? usableEndpoint(item) : undefined))
    .filter(endpoint => endpoint !== undefined)
    .slice(0, mostEndpoints)
}
