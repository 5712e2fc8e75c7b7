import type { AudioFile } from './library/audio.ts'

/**
 * A playlist of a file's segments. `addressOf` gives the address of each one, or nothing when all are ranges of the
 * same file.
 */
export function hlsPlaylist(
  { segments = [] }: AudioFile,
  address: string,
  addressOf?: (index: number) => string,
) {
  const [head, ...rest] = segments
  if (!head) throw new Error('This file has no segments')
  const longest = Math.ceil(Math.max(...rest.map(({ seconds }) => seconds)))
  const range = ({ start, size }: { start: number; size: number }) => `${size}@${start}`
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:7',
    `#EXT-X-TARGETDURATION:${longest}`,
    '#EXT-X-PLAYLIST-TYPE:VOD',
    addressOf ? `#EXT-X-MAP:URI="${addressOf(0)}"` : `#EXT-X-MAP:URI="${address}",BYTERANGE="${range(head)}"`,
    ...rest.flatMap((segment, index) => [
      `#EXTINF:${segment.seconds.toFixed(5)},`,
      ...(addressOf ? [addressOf(index + 1)] : [`#EXT-X-BYTERANGE:${range(segment)}`, address]),
    ]),
    '#EXT-X-ENDLIST',
    '',
  ].join('\n')
}
