import type { TarnRadioType } from '#src/preferences/radio_session_records.ts'

/** An icon of a zone: one that the server has, or a drawing that came along. */
export type ContinueZoneIcon =
  | { readonly imageKey: string; readonly svg?: undefined }
  | { readonly svg: string; readonly imageKey?: undefined }

export interface ContinueListeningArtist {
  readonly name: string
  readonly imageKey?: string | undefined
}

export type ContinueListeningLineForm = 'withNames' | 'withNamesAndMore' | 'namesAndMore' | 'radio'

export interface ContinueListeningSession {
  readonly zoneId: string
  readonly zoneName: string
  readonly zoneIcon?: ContinueZoneIcon | undefined
  readonly trackIds: readonly string[]
  /** Of the current track. */
  readonly index: number
  readonly title?: string | undefined
  readonly subtitle: string
  readonly imageKeys: readonly string[]
  /** Of radio sessions only. */
  readonly radioSeed?: { readonly type: TarnRadioType; readonly objectId: string } | undefined
  /** ISO 8601, as the server wrote it, which may tell microseconds. */
  readonly updatedAt: string
  readonly startedAt?: string | undefined
  /** When all tracks are from one album. */
  readonly albumId?: string | undefined
  readonly artists: readonly ContinueListeningArtist[]
  /** How the line about the music is formed; older servers don't say. */
  readonly line?: { readonly form: ContinueListeningLineForm; readonly names: readonly string[] } | undefined
  /** Tracks of the album before the current one. */
  readonly playedCount: number
  readonly standsFor: 'album' | 'radio' | 'queue'
}

export const remainingTrackIds = ({ trackIds, index }: ContinueListeningSession): readonly string[] =>
  trackIds.slice(index)

/** From 0 to 1; none for what has no end. */
export function progressOf(session: ContinueListeningSession): number | undefined {
  const { standsFor, playedCount } = session
  const total = playedCount + remainingTrackIds(session).length
  return standsFor === 'radio' || total === 0 ? undefined : playedCount / total
}

/** Whether a phone played it, this one or another. */
export const isFromLumo = ({ zoneId }: ContinueListeningSession): boolean =>
  zoneId === 'lumo' || zoneId.startsWith('lumo:')

/** Whether `session` is still the same listening as `earlier`. */
export function carriesOn(session: ContinueListeningSession, earlier: ContinueListeningSession): boolean {
  const { zoneId, startedAt, radioSeed } = session
  if (zoneId !== earlier.zoneId) return false
  if (startedAt && earlier.startedAt && Date.parse(startedAt) !== Date.parse(earlier.startedAt)) return false
  if (radioSeed || earlier.radioSeed) {
    const { type, objectId } = earlier.radioSeed ?? {}
    return radioSeed?.type === type && radioSeed?.objectId === objectId
  }
  const [next] = remainingTrackIds(session)
  return next !== undefined && remainingTrackIds(earlier).includes(next)
}
