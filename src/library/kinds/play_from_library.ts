import type { PlayRequestContextHint } from '#src/library/objects/behaviours.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { convertFromHerePlayAction } from '#src/library/objects/play_procedures.ts'
import type { Track } from '#src/library/objects/track.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { PlayRequestManager } from '#src/library/play_requests/play_request_manager.ts'
import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'
import { type KindOfThing, type LibraryKind, type LibraryThings, libraryKinds } from './library_kinds.ts'

export interface PlayWish {
  readonly kind: LibraryKind
  /** A genre's name. */
  readonly id: string
  /** "playNow" unless it says otherwise. */
  readonly action?: PlayAction
  /**
   * What plays in place of all its tracks, such as one disc of an album or what an artist is known for. Who has yet to look for
   * them gives the search, which belongs to the wish.
   */
  readonly trackIds?: readonly string[] | (() => Promise<readonly string[] | undefined>) | undefined
  /** The track that was chosen; those before it don't play. Shuffling plays all. */
  readonly start?: ListStart | undefined
  readonly isByVoice?: boolean
  /** Aborted when nobody is there any more who wants to hear it. */
  readonly signal?: AbortSignal | undefined
}

export interface ListStart {
  /** Of a track, or of an entry of a playlist. Where it is there twice, the one nearest to `index` is meant. */
  readonly id?: string | undefined
  readonly index?: number | undefined
  /** Nothing plays when the track is gone; else the list does. */
  readonly isRequired?: boolean
}

/** `busy`: a long list that was asked for just before is still being put into the queue. */
export type PlayOutcome = 'started' | 'noProfile' | 'notFound' | 'trackGone' | 'nothingToPlay' | 'busy'

const allOutcomes = { accepted: 'started', busy: 'busy', noPlayableTracks: 'nothingToPlay' } as const

/** The items from where a list is to start, which may be all; none when that item is required and gone. */
export function itemsFrom<Item>(
  items: readonly Item[],
  { id, index, isRequired = false }: ListStart,
  isItem: (item: Item, id: string) => boolean,
): readonly Item[] | undefined {
  let start = index
  if (id !== undefined) {
    const places = items.flatMap((item, place) => (isItem(item, id) ? place : []))
    if (places.length === 0 && isRequired) return undefined
    const distance = (place: number) => Math.abs(place - (index ?? 0))
    start = places.toSorted((a, b) => distance(a) - distance(b))[0] ?? index
  }
  return start !== undefined && start > 0 && start < items.length ? items.slice(start) : items
}

/**
 * The one way to play something, whoever asks. Resolves when music is about to play, or is in the queue; fails when the
 * tracks can't be had. Who asks for something else meanwhile gets that alone, which is no failure.
 */
export async function playFromLibrary(core: ObjectCore, wish: PlayWish): Promise<PlayOutcome> {
  if (!core.profileManager.selectedProfile) return 'noProfile'
  const { signal } = wish
  const action = convertFromHerePlayAction(wish.action ?? 'playNow')
  return playActionFacts[action].priority === 'now'
    ? latestWish(isWanted => play(core, wish, action, isWanted), 'started', signal)
    : play(core, wish, action, () => !signal?.aborted)
}

async function play(
  core: ObjectCore,
  wish: PlayWish,
  action: PlayAction,
  isWanted: () => boolean,
): Promise<PlayOutcome> {
  const { kind, id, isByVoice = false } = wish
  const facts: KindOfThing<LibraryThings[LibraryKind]> = libraryKinds[kind]
  const thing = await facts.find(core, id)
  if (!thing) return 'notFound'
  const trackIds = typeof wish.trackIds === 'function' ? await wish.trackIds() : wish.trackIds
  if (!isWanted()) return 'started'

  const playable = facts.playable?.(thing, core)
  if (action === 'startRadio' || !playable || !(trackIds || facts.tracks)) {
    // A radio can't wait in the queue.
    if (!facts.radio || playActionFacts[action].priority !== 'now') return 'nothingToPlay'
    facts.radio(thing, core, action)
    return 'started'
  }

  const start = action === 'shuffle' ? {} : (wish.start ?? {})
  // Whoever points at something wants to hear it, though it be banned elsewhere.
  const playRequestContextHint: PlayRequestContextHint = kind === 'track' ? 'explicit' : 'explicitGrouped'
  const options = { playRequestContextHint, voiceAssistant: isByVoice }

  const lines = trackIds ? [] : (facts.lines?.(thing) ?? [])
  if (lines.length > 0) {
    const chosen = itemsFrom(lines, start, (line, id) => line.playlistItemId === id || line.trackId === id)
    if (!chosen) return 'trackGone'
    const ids = chosen.map(({ trackId }) => trackId)
    return allOutcomes[await playable.playAll(action, ids, chosen, options)]
  }

  const tracks = trackIds ? await tracksOfIds(core, trackIds) : await facts.tracks!(thing, core)
  if (!isWanted()) return 'started'
  const chosen = itemsFrom(tracks, start, (track, id) => track.id === id)
  if (!chosen) return 'trackGone'
  const offered = chosen.map(track => ({ track }))
  const allowed = new PlayRequestManager(core).allowedTracks(playable, offered, playRequestContextHint)
  // An empty request would stop what is playing.
  if (!allowed.some(({ track }) => track.isAvailableForPlayback)) return 'nothingToPlay'
  playable.play(action, chosen, options)
  return 'started'
}

async function tracksOfIds({ objects }: ObjectCore, ids: readonly string[]): Promise<readonly Track[]> {
  const tracks = await Promise.all(
    ids.map(trackId => objects.readObject('track', trackId, { fetchOnDemand: true })),
  )
  return tracks.filter(track => track !== undefined)
}
