import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import type { CarPlayAction, MediaKind } from '../domain.ts'
import { BrowseUriCodec } from './browse_uri_codec.ts'

/** What the car may say about how to play something. */
export interface PlayOptions {
  readonly action: CarPlayAction
  readonly shuffle?: boolean
  readonly startingIndex?: number | undefined
  /** To be played in place of the thing's own tracks. */
  readonly trackIds?: readonly string[] | undefined
}

/** Whoever has composed is an artist, too. */
const playedKind = (kind: MediaKind) => (kind === 'composer' ? 'artist' : kind)

const plainActions: readonly CarPlayAction[] = ['none', 'playNow', 'playFromHere']

function actionOf({ action, shuffle = false }: PlayOptions): PlayWish['action'] {
  if (action === 'none' || plainActions.includes(action)) return shuffle ? 'shuffle' : 'playNow'
  return action
}

/** What a row plays; none when it can't be played. Rows that open a page only play when the car says how. */
export function decodePlayTarget(mediaId: string, options?: PlayOptions): PlayWish | undefined {
  const node = BrowseUriCodec.decode(mediaId)
  if (node?.type === 'playable') {
    const { context } = node
    const { kind, id } = context.parent ?? node
    // A track that was chosen in a list plays the list from there on.
    const start = context.parent && { id: context.rowId ?? node.id, index: context.index }
    return { kind: playedKind(kind), id, action: actionOf(context), start }
  }
  if (node?.type !== 'entity' || !options) return undefined
  const { startingIndex: index, trackIds } = options
  const wish = { action: actionOf(options), trackIds, start: { index } }
  // Nothing plays under the name of these.
  if (trackIds?.[0] && (node.kind === 'genre' || node.kind === 'composition'))
    return { ...wish, kind: 'track', id: trackIds[0] }
  return { ...wish, kind: playedKind(node.kind), id: node.id }
}
