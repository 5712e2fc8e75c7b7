import type { TarnRadioType } from '#src/preferences/radio_session_records.ts'
import type { TransportTrack } from './transport_track.ts'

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
  genre: 'genreRadio',
}

/** What goes with a track by itself: more of the album, artist or genre that it was played from, or else more like itself. */
export function radioSeedOf({ sourceObjectType, sourceId, trackId }: TransportTrack): RadioSeed {
  const type = Object.hasOwn(typesBySource, sourceObjectType) ? typesBySource[sourceObjectType] : undefined
  return type && sourceId ? { type, objectId: sourceId } : { type: 'trackRadio', objectId: trackId }
}
