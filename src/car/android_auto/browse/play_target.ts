import type { CarPlayAction, MediaKind } from '../domain.ts'
import { BrowseUriCodec } from './browse_uri_codec.ts'

export type PlayOrigin = 'user' | 'voice'

/** What has become of a wish to hear something. */
export type PlayDispatch = 'started' | 'nothingToPlay'

export interface PlayOptions {
  readonly action: CarPlayAction
  readonly shuffle: boolean
  /** The track, or its line in a playlist, to begin with. */
  readonly startId?: string | undefined
  readonly startingIndex?: number | undefined
  /** To be played in place of the object's own tracks. */
  readonly trackIds?: readonly string[] | undefined
}

/** What the car wants to be played, and how. */
export interface PlayTarget {
  readonly objectId: string
  readonly kind: MediaKind
  readonly options: PlayOptions
  readonly origin: PlayOrigin
}

/** What a row plays; none when it can't be played. The page of a thing only plays when the car says how. */
export function decodePlayTarget(mediaId: string, options?: PlayOptions): PlayTarget | undefined {
  const node = BrowseUriCodec.decode(mediaId)
  if (node?.type === 'entity')
    return options && { objectId: node.id, kind: node.kind, options, origin: 'user' }
  if (node?.type !== 'playable') return undefined

  const { action, parent, index, rowId } = node.context
  const startId = parent && (rowId ?? node.id)
  const { id: objectId, kind } = parent ?? node
  return {
    objectId,
    kind,
    options: { action, shuffle: false, startId, startingIndex: index },
    origin: 'user',
  }
}
