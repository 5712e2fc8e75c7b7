import * as z from 'zod'

/** Where a playing track is read from. */
export const MediaSource = z.enum([
  'unknown',
  'cache',
  'downloaded',
  'core',
  'tidal',
  'qobuz',
  'kkbox',
  'nugs',
])
export type MediaSource = z.infer<typeof MediaSource>

/** The letters by which the playback engine reports them. */
const mediaSourceIds: Readonly<Record<MediaSource, string>> = {
  unknown: '?',
  cache: 'x',
  downloaded: 'd',
  core: 'c',
  tidal: 't',
  qobuz: 'q',
  kkbox: 'k',
  nugs: 'n',
}

export function mediaSourceFromId(id: string): MediaSource {
  const letter = id.toLowerCase()
  return MediaSource.options.find(source => mediaSourceIds[source] === letter) ?? 'unknown'
}
