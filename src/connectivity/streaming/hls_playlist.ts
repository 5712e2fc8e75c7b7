/** A playlist that names other playlists, one for each quality. */
export const isMasterPlaylist = (playlist: string): boolean => playlist.includes('#EXT-X-STREAM-INF')

const isAddress = (line: string): boolean => /^\s*[^#\s]/.test(line)

const resolved = (address: string, base: string): string => URL.parse(address.trim(), base)?.href ?? address

/**
 * The address of the variant with the most bits per second, the first of equals; none when there is none. On purpose it
 * chooses otherwise than the engine does among the versions of a station: the first number of a variant counts, also where
 * that is its average, and one without a number isn't taken.
 */
export function bestVariantOf(master: string, base: string): string | undefined {
  let best: { address: string; bandwidth: number } | undefined
  const lines = master.split('\n')
  lines.forEach((line, index) => {
    const [, digits] = /^\s*#EXT-X-STREAM-INF.*?BANDWIDTH=(\d+)/.exec(line) ?? []
    const address = lines[index + 1] ?? ''
    if (digits === undefined || !isAddress(address)) return
    const bandwidth = Number(digits)
    if (!best || bandwidth > best.bandwidth) best = { address: resolved(address, base), bandwidth }
  })
  return best?.address
}

/** The same playlist for a player that doesn't know where it came from. */
export function withWholeAddresses(playlist: string, base: string): string {
  const wholeLine = (line: string) => {
    if (isAddress(line)) return resolved(line, base)
    if (!line.includes('#EXT-X-KEY')) return line
    return line.replace(/URI="([^"]+)"/g, (_, address: string) => `URI="${resolved(address, base)}"`)
  }
  return playlist.split('\n').map(wholeLine).join('\n')
}
