/*
 * Shows the car what the phone plays and carries out what the driver asks for. Reading goes
 * through the transport and a phone player, both reached from one core, and nothing is cached
 * here: each read of the snapshot or the queue is computed anew, and the change streams only say
 * that it is time to read again. A request to play is either handled by its own shortcut or turned
 * into a wish for the library, with track ids loaded through a callback. Either way it ends in an
 * outcome text, and any text but the two that mean success becomes a thrown error.
 */
import { filter, Observable } from 'rxjs'
import { withTimeout } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import type { PlayBehavior, PlayTarget, RepeatMode } from '#platform/car/carplay_api.ts'
import { carSurfaces } from '#src/car_library/car_lists.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { shuffleDownloads, shuffleLibrary } from '#src/car_library/shuffle_all.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import type { Core } from '#src/core/core.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { PlayOutcome } from '#src/library/kinds/play.ts'
import { type PlayWish, playFromLibrary } from '#src/library/kinds/play_from_library.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { PlayQueueError, PlayQueueRetryValue } from '#src/transport/queue/play_queue_state.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { PhonePlayer } from '../../phone_player.ts'
import type {
  MediaItem,
  NowPlayingLink,
  QueueSnapshot,
  TransportSnapshot,
  TransportSource,
} from '../facades.ts'
import { mediaItemOf } from './media_items.ts'

/** For analytics. */
const askedIn = carSurfaces.carPlay.wireName
/** Albums, or downloads. */
const mostShuffled = 500

/** Milliseconds for the queue that the phone has stored. */
const patienceForQueue = 15_000

/**
 * A retry value without an entry here stays silent, because the lookup then gives undefined.
 */
const startMessages: Readonly<Partial<Record<PlayQueueRetryValue, PlainMessage>>> = {
  retrying: 'trackLoadingSlowerThanExpected',
  noRetriesLeft: 'couldntStartPlaybackTryAgain',
  nonRetryableError: 'thereWasAnErrorStartingPlayback',
}

/** None for what the driver had better not be bothered with. */
function messageOf(error: PlayQueueError, retryValue: PlayQueueRetryValue): PlainMessage | undefined {
  // Only a failed start depends on the retry value: with 'retrying' the driver reads that loading
  // is slow. A failure during playback has the same message whatever the retry value, and other
  // errors give none.
  if (error === 'startupFailure') return startMessages[retryValue]
  return error === 'playbackFailure' ? 'thereWasAnErrorDuringPlayback' : undefined
}

/**
 * The four behaviors left out have cases of their own in #start. Any behavior added to
 * PlayBehavior lands in this type, so the table below doesn't compile until it has an entry.
 */
type ThingBehavior = Exclude<PlayBehavior, 'downloads' | 'libraryShuffle' | 'queueJump' | 'continueListening'>

/**
 * An album and one disc of it ask for the same kind; #trackIdsOf tells them apart later.
 */
const wishes: Readonly<Record<ThingBehavior, Pick<PlayWish, 'kind' | 'action'>>> = {
  album: { kind: 'album' },
  albumDisc: { kind: 'album' },
  track: { kind: 'track' },
  artistPopular: { kind: 'artist' },
  artistRadio: { kind: 'artist', action: 'startRadio' },
  genreRadio: { kind: 'genre', action: 'startRadio' },
  playlist: { kind: 'playlist' },
  tarnPlaylist: { kind: 'tarnPlaylist' },
  mix: { kind: 'mix' },
}

/** Why nothing plays, for the log. */
const refusals: Readonly<Partial<Record<PlayOutcome, (kind: PlayWish['kind']) => string>>> = {
  // These texts take the place of the outcome in #start and end up in the error that play throws.
  // Outcomes without an entry pass through unchanged.
  notFound: kind => `${kind} not resolvable`,
  trackGone: kind => `tapped track absent from ${kind}`,
  nothingToPlay: kind => `${kind} resolved no playable tracks`,
}

const idOf = ({ id }: Track): string => id

/** What plays, as the car's screens show it, and what the driver wants to be played. */
export class AppTransportSource implements TransportSource {
  readonly #core: Core
  readonly #player: PhonePlayer

  constructor(core: Core) {
    this.#core = core
    this.#player = new PhonePlayer(core)
  }

  // — What plays —

  get current(): TransportSnapshot {
    const { playQueue, tarnRadio } = this.#core.transport
    const { track } = this.#player
    return {
      shuffleMode: playQueue.shuffleModeActive ? 'on' : 'off',
      repeatMode: this.#player.repeat,
      favorite: this.#player.favorite,
      radioMode: tarnRadio.autoRadio ? 'on' : 'off',
      hasQueue: playQueue.queue.current !== undefined,
      albumLink: track && albumLinkOf(track),
      artistLink: track && artistLinkOf(track),
    }
  }

  /**
   * Queue news passes this filter too, so a change of the queue reaches the subscribers of both
   * streams.
   */
  get changes(): Observable<unknown> {
    return this.#player.news.pipe(filter(news => news !== 'progress'))
  }

  get queueChanges(): Observable<unknown> {
    return this.#player.news.pipe(filter(news => news === 'queue'))
  }

  /**
   * Each subscriber registers a handler of its own, and the same function object has to be handed
   * back to remove it. The core is read on subscription, not here, since this initializer runs
   * before the constructor has set it.
   */
  readonly playbackErrors = new Observable<string>(listener => {
    const { transport } = this.#core
    const onError = (_: unknown, error: PlayQueueError, retryValue: PlayQueueRetryValue) => {
      const message = messageOf(error, retryValue)
      if (message) listener.next(S.current[message])
    }
    transport.subscribeOnError(onError)
    return () => transport.unsubscribeOnError(onError)
  })

  async queue(limit: number): Promise<QueueSnapshot> {
    const { transport } = this.#core
    // A timeout or a failed restoration is swallowed: after 15 seconds at most the car gets
    // whatever the player holds by then, which may be nothing.
    await withTimeout(transport.queueRestored, patienceForQueue).catch(() => {})
    // One more than the limit, as the first entry may be the current one. With a limit of 3, four
    // are taken: if the first is current it is shifted off and three remain, otherwise the slice
    // below drops the fourth.
    const entries = [...this.#player.upcoming().take(limit + 1)]
    const current = entries[0]?.item === transport.playQueue.queue.current ? entries.shift() : undefined
    return {
      current: current && this.#itemOf(current),
      upcoming: entries.slice(0, limit).map(entry => ({
        transportItemId: entry.item.transportItemId,
        track: this.#itemOf(entry),
      })),
    }
  }

  /** Movements that belong together have the name of their work. */
  #itemOf({ item, track: { track } }: { item: TransportItem; track: TransportTrack }): MediaItem {
    const shown = mediaItemOf(this.#core, { kind: 'track', thing: track })
    // Only an entry of several tracks is named after the composition, and only the title is
    // replaced; the rest still describes the track.
    const work = item.tracks.length > 1 ? track.state.composition : undefined
    return work ? { ...shown, title: work.title } : shown
  }

  // — What the driver wants —

  async play(target: PlayTarget, signal: AbortSignal): Promise<void> {
    const outcome = await this.#start(target, signal)
    if (outcome !== 'started' && outcome !== 'accepted')
      throw new Error(`play: ${outcome} id=${target.objectId} (${target.behavior})`)
  }

  async #start(target: PlayTarget, signal: AbortSignal): Promise<string> {
    const { behavior, objectId } = target
    switch (behavior) {
      case 'downloads':
        return shuffleDownloads(this.#core, { signal, askedIn, count: mostShuffled })
      case 'libraryShuffle':
        return shuffleLibrary(this.#core, { signal, askedIn, count: mostShuffled, itemType: 'library' })
      case 'queueJump':
        return this.#player.playQueueItem(objectId) ? 'started' : 'queue entry no longer present'
      case 'continueListening':
        return (await di.get(ContinueListeningCubit).play('carPlay', signal)) ? 'started' : 'it did not start'
      default: {
        // Putting the behavior in again gives the target the narrowed type that #wishOf requires.
        const wish = this.#wishOf({ ...target, behavior })
        const outcome = await playFromLibrary(this.#core, {
          ...wish,
          askedIn,
          needs: 'playableTracks',
          signal,
        })
        return refusals[outcome]?.(wish.kind) ?? outcome
      }
    }
  }

  #wishOf(target: PlayTarget & { readonly behavior: ThingBehavior }): PlayWish {
    const { behavior, objectId, fromTrackId, fromIndex, shuffle } = target
    const wish = { ...wishes[behavior], id: objectId }
    // The tapped track wins over the object's id. A single track returns early, so shuffle and the
    // starting index have no effect on it.
    if (behavior === 'track') return { ...wish, id: fromTrackId ?? objectId }
    // The shuffle action is spread after the wish and replaces an action from the table: a radio
    // behavior asked for with shuffle becomes a shuffle. An index without a track id is dropped.
    return {
      ...wish,
      ...(shuffle && { action: 'shuffle' }),
      // A function, so that nothing is loaded until playFromLibrary asks for the ids.
      trackIds: () => this.#trackIdsOf(target),
      start: fromTrackId === undefined ? undefined : { id: fromTrackId, index: fromIndex, isRequired: true },
    }
  }

  /** Where not all of its tracks are meant. */
  async #trackIdsOf({ behavior, objectId, fromTrackId }: PlayTarget): Promise<readonly string[] | undefined> {
    // Undefined means that no selection is made, or that the artist or album wasn't found; an
    // empty array means that it was looked up and has no tracks.
    const repository = new CarPlayRepository(this.#core)
    if (behavior === 'artistPopular') {
      const artist = await libraryKinds.artist.find(this.#core, objectId)
      return artist && (await repository.getArtistPopularTracks(artist)).map(idOf)
    }
    if (behavior === 'mix') return (await repository.getMixTracks({ mixId: objectId })).map(idOf)
    if (behavior === 'tarnPlaylist')
      return (await repository.getEditorialPlaylistTracks({ objectId })).map(idOf)
    if (behavior !== 'album' && behavior !== 'albumDisc') return undefined
    const album = await libraryKinds.album.find(this.#core, objectId)
    if (!album) return undefined
    const { tracks } = await repository.getAlbumPage(album)
    // The disc is known only through the tapped track. If that track is on disc 2 of an album with
    // 10 and 8 tracks, the 8 ids of disc 2 come back; if it is missing or not found, the ids of
    // the whole album do.
    const tapped = behavior === 'albumDisc' ? tracks.find(({ id }) => id === fromTrackId) : undefined
    const isMeant = ({ state }: Track) => !tapped || state.mediaNumber === tapped.state.mediaNumber
    return tracks.filter(isMeant).map(idOf)
  }

  /** What the driver heard before, when nothing else plays in the car. */
  resume(): void {
    this.#core.transport.setPause('Unpause', { reason: 'CarPlay connected', userPlay: false })
  }

  setShuffle(isOn: boolean): void {
    this.#core.transport.setShuffleMode(isOn)
  }

  setRepeatMode(mode: RepeatMode): void {
    this.#player.repeat = mode
  }

  setFavorite(isFavorite: boolean): void {
    this.#player.setFavorite(isFavorite)
  }

  setRadio(isOn: boolean): void {
    this.#core.transport.tarnRadio.autoRadio = isOn
  }
}

/**
 * Both parts are needed: an empty id or name gives no link.
 */
const linkOf = (id: string, name: string): NowPlayingLink | undefined =>
  id && name ? { id, name } : undefined

const albumLinkOf = ({ state: { album } }: Track) => linkOf(album.albumId, album.title)

function artistLinkOf({ state }: Track): NowPlayingLink | undefined {
  // The first artist with an id who is more than a name is taken. If that one has an empty name
  // there is no link, and later artists aren't tried.
  const artist = artistSummary(state).find(({ artistId, isNameOnly }) => artistId && !isNameOnly)
  return artist && linkOf(artist.artistId, artist.name)
}
