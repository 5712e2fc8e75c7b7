import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { reportPlayActionAnalyticsEvent } from '#src/library/play_requests/play_action_analytics.ts'
import { PlayRequestManager } from '#src/library/play_requests/play_request_manager.ts'
import type { Playable, PlayOptions } from '#src/library/play_requests/playable.ts'
import { convertFromHerePlayAction, type PlayAction, playActionFacts } from '#src/records/play_action.ts'
import { hasTrack, tracksById } from './find_things.ts'
import { type KindOfThing, type LibraryKind, type LibraryThings, libraryKinds } from './library_kinds.ts'

export interface PlayRequest<Kind extends LibraryKind = LibraryKind> {
  readonly kind: Kind
  /** Gives what is to play, or looks for it. Both this search and the next belong to the wish: another one ends them. */
  readonly find: () => LibraryThings[Kind] | undefined | Promise<LibraryThings[Kind] | undefined>
  /** What plays in place of all its tracks, such as one disc of an album or what an artist is known for. */
  readonly findTracks?: () => GivenTracks | undefined | Promise<GivenTracks | undefined>
  readonly action: PlayAction
  readonly options?: PlayOptions
  /** The album or playlist that it was chosen in, which then plays instead of it. */
  readonly container?: Playable | undefined
  /** The track that was chosen; those before it don't play. Shuffling plays all. */
  readonly start?: ListStart | undefined
  /** Aborted when nobody is there any more who wants to hear it. */
  readonly signal?: AbortSignal | undefined
  /** Whether a playlist plays though another one is still being put into the queue. */
  readonly breaksIn?: boolean
  /** Without these, what is playing goes on, and nothing becomes recent. */
  readonly needs?: 'tracks' | 'playableTracks'
  /** What has to end before a radio can begin. */
  readonly beforeRadio?: () => Promise<unknown>
}

/** Those that are given as ids are read when they play. */
type GivenTracks = readonly (Track | string)[]

export interface ListStart {
  /** Of a track, or of an entry of a playlist. Where it is there twice, the one nearest to `index` is meant. */
  readonly id?: string | undefined
  readonly index?: number | undefined
  /** Nothing plays when the track is gone; else the list does. */
  readonly isRequired?: boolean
}

/** For tracks that come from nothing else: the first of them stands for all. */
export const trackList = (
  tracks: readonly Track[] | Promise<readonly Track[]>,
): Pick<PlayRequest<'track'>, 'kind' | 'find' | 'findTracks'> => ({
  kind: 'track',
  find: async () => (await tracks)[0],
  findTracks: () => tracks,
})

/** `busy`: a long list that was asked for just before is still being put into the queue. */
export type PlayOutcome = 'started' | 'noProfile' | 'notFound' | 'trackGone' | 'nothingToPlay' | 'busy'

const allOutcomes = { accepted: 'started', busy: 'busy', noPlayableTracks: 'nothingToPlay' } as const

/** The items from where a list is to start, which may be all; none when that item is required and gone. */
function itemsFrom<Item>(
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

/** In their order; those that nobody knows are left out. */
async function readTracks(core: ObjectCore, tracks: GivenTracks): Promise<readonly Track[]> {
  const ids = tracks.filter(track => typeof track === 'string')
  const found = await tracksById(core, ids)
  return tracks.flatMap(track => (typeof track === 'string' ? (found.get(track) ?? []) : track))
}

/**
 * The one way to play something, whoever asks: a view, a car or a voice. Resolves when music is about to play, or is in the
 * queue; fails when the tracks can't be had. Who asks for something else meanwhile gets that alone, which is no failure.
 */
export async function play<Kind extends LibraryKind>(
  core: ObjectCore,
  request: PlayRequest<Kind>,
): Promise<PlayOutcome> {
  if (!core.profileManager.selectedProfile) return 'noProfile'
  const { signal } = request
  const action = convertFromHerePlayAction(request.action)
  if (playActionFacts[action].priority !== 'now')
    return start(core, { ...request, action }, () => !signal?.aborted)
  let own: PlayOutcome | undefined
  const find = async (isWanted: () => boolean) => (own = await start(core, { ...request, action }, isWanted))
  const outcome = await latestWish(find, 'started', signal)
  // What the transport was asked for counts as another wish, also when nothing of it can be played.
  return own === 'nothingToPlay' ? own : outcome
}

async function start<Kind extends LibraryKind>(
  core: ObjectCore,
  request: PlayRequest<Kind>,
  isWanted: () => boolean,
): Promise<PlayOutcome> {
  const { kind, action, container, needs, options = {} } = request
  const facts: KindOfThing<LibraryThings[Kind]> = libraryKinds[kind]
  const thing = await request.find()
  if (!thing) return 'notFound'
  const given = await request.findTracks?.()
  if (!isWanted()) return 'started'

  const playable = container ?? facts.playable?.(thing, core)
  if (action === 'startRadio' || !playable || !(given || facts.tracks)) {
    // A radio can't wait in the queue.
    if (!facts.radio || playActionFacts[action].priority !== 'now') return 'nothingToPlay'
    await request.beforeRadio?.()
    if (isWanted()) facts.radio(thing, core, action)
    return 'started'
  }

  let tracks = given
  let from = action === 'shuffle' ? {} : (request.start ?? {})
  const lines = given ? [] : (facts.lines?.(thing) ?? [])
  if (lines.length > 0) {
    const chosen = itemsFrom(lines, from, (line, id) => line.playlistItemId === id || line.trackId === id)
    if (!chosen) return 'trackGone'
    const ids = chosen.map(({ trackId }) => trackId)
    const willDo = (track: Track) => needs === 'tracks' || track.isAvailableForPlayback
    const canBegin = !needs || (await hasTrack(core, ids, willDo))
    if (!isWanted()) return 'started'
    if (!canBegin) return 'nothingToPlay'
    const outcome = allOutcomes[await playable.playAll(action, ids, chosen, options)]
    if (outcome !== 'busy' || !request.breaksIn) return outcome
    tracks = ids
    from = {}
  }

  tracks ??= await facts.tracks!(thing, core)
  if (!isWanted()) return 'started'
  const isTrack = (track: Track | string, id: string) => (typeof track === 'string' ? track : track.id) === id
  const wanted = itemsFrom(tracks, from, isTrack)
  if (!wanted) return 'trackGone'
  const chosen = await readTracks(core, wanted)
  if (!isWanted()) return 'started'
  const offered = chosen.map(track => ({ track }))
  const allowed = new PlayRequestManager(core).allowedTracks(
    playable,
    offered,
    options.playRequestContextHint,
  )
  const canPlay = allowed.some(({ track }) => track.isAvailableForPlayback)
  const has = { tracks: chosen.length > 0, playableTracks: canPlay }
  if (needs && !has[needs]) return 'nothingToPlay'
  // Also when nothing is left to play: then what is playing pauses, unless this was only to be queued.
  if (chosen.length > 0 || playable.objectType !== 'playlist') playable.play(action, chosen, options)
  const { playAllBrowser } = options
  if (playAllBrowser !== undefined) {
    const itemType = kind === 'tarnPlaylist' ? 'playlist' : kind
    // An album is one thing until somebody begins within it.
    const itemCount = kind === 'album' && !request.start ? 1 : chosen.length
    const details = { isPlayAll: true, playAllBrowser }
    reportPlayActionAnalyticsEvent(itemCount, itemType, action, playable.profileId, details)
  }
  return canPlay ? 'started' : 'nothingToPlay'
}
