import { rrlog } from '#src/engine/transport_loggers.ts'
import type { TarnRadioType } from '#src/preferences/radio_session_records.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'

/** What a radio session is to be like. */
export interface RadioSeed {
  readonly type: TarnRadioType
  readonly objectId: string
  /** Of `playArtist`. */
  readonly artistName?: string | undefined
}

const typesBySource: Readonly<Record<string, TarnRadioType>> = {
  artist: 'artistRadio',
  album: 'albumRadio',
  track: 'trackRadio',
  genre: 'genreRadio',
}

/** What goes with a track by itself: more of what it was played from or, for lists, more like the track. */
export function radioSeedOf(played: TransportTrack): RadioSeed | undefined {
  const { sourceObjectType, sourceId, trackId } = played
  const type = Object.hasOwn(typesBySource, sourceObjectType) ? typesBySource[sourceObjectType] : undefined
  if (!type) return { type: 'trackRadio', objectId: trackId }
  if (sourceId) return { type, objectId: sourceId }
  rrlog.severe(
    `Can't start radio session from ${played}, src:${sourceObjectType} because the source object Id is null`,
  )
  return undefined
}
