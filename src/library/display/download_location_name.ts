import type { S } from '#src/l10n/s.ts'

export interface DownloadLocation {
  /** None for the phone's own storage. */
  path: string | undefined
  /** What the card calls itself; while it isn't there, what it was called when it was chosen. */
  name?: string | undefined
  /** Among so many cards … */
  cardCount?: number
  /** … it is this one, from 0. */
  index?: number
}

export function downloadLocationName(
  s: Pick<S, 'internalStorage' | 'sdCard' | 'sdCardNumber'>,
  { path, name, cardCount = 1, index = 0 }: DownloadLocation,
): string {
  if (path === undefined) return s.internalStorage
  return name || (cardCount > 1 ? s.sdCardNumber(index + 1) : s.sdCard)
}
