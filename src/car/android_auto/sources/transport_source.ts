/*
 * Turns the state of the phone's player into streams for the car, and the driver's wishes into
 * calls on the transport. The streams of what plays and of the queue begin with a state computed
 * on subscription, then compute it again as `PhonePlayer` brings news; `resync()` starts both
 * over. Simple commands go straight to the transport or the player. Wishes that need a search are
 * given the abort signal, and an outcome other than success is thrown as a `SourceFailure`.
 */
import {
  defer,
  distinctUntilChanged,
  filter,
  map,
  NEVER,
  Observable,
  Subject,
  startWith,
  switchMap,
} from 'rxjs'
import type { PlaybackState, QueueDto, RadioState } from '#platform/car/android_auto_api.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { playByName } from '#src/car_library/play_by_name.ts'
import { shuffleDownloads, shuffleLibrary } from '#src/car_library/shuffle_all.ts'
import type { Core } from '#src/core/core.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import type { PlayAllOutcome } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import { TransportControl, type TransportControlType } from '#src/transport/transport_control.ts'
import { TransportError } from '#src/transport/transport_errors.ts'
import { PhonePlayer, type RepeatMode } from '../../phone_player.ts'
import type { CarPlayer } from '../browse/facades.ts'
import { type NowPlaying, type NowPlayingTrack, type SourceError, SourceFailure } from '../domain.ts'
import { inTime, orOffline } from './server_answers.ts'

/**
 * The most entries the car is sent at once: of 300 upcoming ones the last 100 are left out until
 * the music has moved on.
 */
const longestQueue = 200

/** Nothing that the driver could do about. */
const untold: readonly TransportError[] = [
  TransportError.usbDriverErrorOpeningDevice,
  TransportError.tarnRadioStartSessionLimitedToLibraryNetwork,
  TransportError.tarnRadioStartSessionLimitedToLibrarySeedNotFound,
  TransportError.tarnRadioStartSessionUserCancelled,
]

/**
 * Asked only when the news is of marks; other news is told even if both fields are equal, as the
 * position or the track may differ.
 */
const haveSameMarks = (one: NowPlaying, other: NowPlaying): boolean =>
  one.favorite === other.favorite && one.radio === other.radio

/** What plays, as the car shows it, and what the driver wants to be played. */
export class AndroidAutoTransportSource implements CarPlayer {
  readonly #core: Core
  readonly #player: PhonePlayer
  readonly #signal: AbortSignal | undefined
  readonly #resyncs = new Subject<void>()

  /** What is still looked for when the signal comes doesn't play. */
  constructor(core: Core, signal?: AbortSignal) {
    this.#core = core
    this.#signal = signal
    this.#player = new PhonePlayer(core)
  }

  // — What plays: the present state first, then each change —

  /** Of the marks, many changes are about other things. */
  readonly nowPlaying: Observable<NowPlaying> = this.#afterResyncs(() =>
    this.#player.news.pipe(
      startWith(undefined),
      map(news => ({ news, playing: this.#nowPlaying() })),
      distinctUntilChanged(
        (last, { news, playing }) => news === 'marks' && haveSameMarks(last.playing, playing),
      ),
      map(({ playing }) => playing),
    ),
  )

  /**
   * News of other kinds is dropped, so a changed mark doesn't send up to 200 entries again.
   * `startWith` has to stand behind the filter, which would swallow its undefined and with it the
   * first list.
   */
  readonly queue: Observable<QueueDto> = this.#afterResyncs(() =>
    this.#player.news.pipe(
      filter(news => news === 'queue'),
      startWith(undefined),
      map(() => this.#queue()),
    ),
  )

  /** The phone's own player goes on with what it can play, so it has none. */
  readonly fatalErrors: Observable<SourceError> = NEVER

  /** Why the music has stopped. */
  readonly transientErrors = new Observable<SourceError>(listener => {
    const { transport } = this.#core
    const onError = (_: unknown, error: TransportError) => {
      // An error that comes while no pause is requested isn't told, as the music goes on.
      if (transport.pauseRequested && !untold.includes(error))
        listener.next({ code: 'playbackRejected', message: `playback blocked: ${error.id}` })
    }
    transport.subscribeOnDevError(onError)
    return () => transport.unsubscribeOnDevError(onError)
  })

  /**
   * A station leaves `currentlyPlaying` empty and so counts as stopped here, whereas `nowPlaying`
   * passes on the state of the play queue as it is.
   */
  get status(): PlaybackState {
    const { currentlyPlaying, state } = this.#core.transport.playQueue
    return currentlyPlaying ? state : 'stopped'
  }

  /** Tells everything anew. */
  resync(): void {
    this.#resyncs.next()
  }

  /**
   * The initializers of `nowPlaying` and `queue` run before the constructor body has set
   * `#player`, so `follow` may be called only on subscription, not while the stream is built. At
   * each resync `switchMap` drops the running stream and calls `follow` again. The new stream has
   * no last value to compare with, which is why a resync is told even if nothing has changed.
   */
  #afterResyncs<T>(follow: () => Observable<T>): Observable<T> {
    return defer(() => this.#resyncs.pipe(startWith(undefined), switchMap(follow)))
  }

  #nowPlaying(): NowPlaying {
    // A track goes before a station; when there is neither, `track` is undefined and the other
    // fields are still filled.
    const { playQueue } = this.#core.transport
    return {
      status: playQueue.state,
      favorite: this.#player.favorite,
      radio: this.#radio,
      positionMs: playQueue.currentTrackPosition,
      nextAllowed: playQueue.nextAllowed,
      shuffle: playQueue.shuffleModeActive,
      repeat: this.#player.repeat,
      track: this.#track() ?? this.#station(),
    }
  }

  get #radio(): RadioState {
    // The order decides: a running session shows `on` even while a loop is set, a loop without a
    // session hides the radio, and only then does `autoRadio` count.
    const { loopMode, tarnRadio } = this.#core.transport
    if (tarnRadio.sessionActive) return 'on'
    if (loopMode !== 'off') return 'hidden'
    return tarnRadio.autoRadio ? 'on' : 'off'
  }

  #track(): NowPlayingTrack | undefined {
    const { currentlyPlaying, currentTrackDuration, queue } = this.#core.transport.playQueue
    if (!currentlyPlaying) return undefined
    const { state } = currentlyPlaying.track
    // The duration of the play queue is used from 1 upwards. Below that the track's own length
    // stands in, turned from seconds into milliseconds: 215 gives 215000, while 0 or no length
    // gives undefined rather than a duration of zero.
    return {
      trackId: currentlyPlaying.trackId,
      title: state.title,
      artist: artistSummaryString(state),
      albumTitle: state.album.title,
      artworkUri: state.album.imageUri,
      queueItemId: queue.current?.transportItemId,
      durationMs:
        currentTrackDuration >= 1 ? currentTrackDuration : (state.lengthSeconds ?? 0) * 1000 || undefined,
      isDownloaded: currentlyPlaying.isDownloadedSync,
    }
  }

  #station(): NowPlayingTrack | undefined {
    const { currentStationInfo, radioSubtitle = '' } = this.#core.transport.playQueue
    if (!currentStationInfo) return undefined
    const { station, description = '' } = currentStationInfo
    // The station borrows the fields of a track: its subtitle goes where the artist is shown and
    // its description where the album is, both empty if missing. It has no queue entry and no
    // duration.
    return {
      trackId: station.stationId,
      title: station.name,
      artist: radioSubtitle,
      albumTitle: description,
      artworkUri: station.imageUri,
      isDownloaded: false,
    }
  }

  /** What has played isn't shown. */
  #queue(): QueueDto {
    const { current } = this.#core.transport.playQueue.queue
    // The cut comes before the mapping, so texts are put together for at most 200 entries, however
    // long the queue is.
    const items = this.#player
      .upcoming()
      .take(longestQueue)
      .map(({ item: { transportItemId: queueItemId }, track: { trackId, track } }) => {
        const { title, album } = track.state
        const artist = artistSummaryString(track.state)
        return { queueItemId, trackId, title, artist, artworkUri: album.imageUri }
      })
      .toArray()
    // The list begins with the current entry, so the index is 0 whenever a track is current;
    // otherwise `&&` passes on the missing value and no entry is marked.
    return { items, currentIndex: current?.currentTrack && 0 }
  }

  // — What the driver wants —

  /** Fails when nothing comes of it, like the next two. */
  async play(wish: PlayWish): Promise<void> {
    const what = `${wish.kind} ${wish.id}`
    // Track ids that came with the wish are used as they are. Otherwise a function is handed over,
    // so that pages are asked for only if `playByName` calls it.
    const outcome = await orOffline(
      `playing ${what}`,
      playByName(this.#core, {
        ...wish,
        trackIds: wish.trackIds ?? (() => inTime(what, this.#trackIdsOf(wish))),
        needs: 'tracks',
        signal: this.#signal,
      }),
    )
    if (outcome !== 'started') throw new SourceFailure('playbackRejected', `${what}: ${outcome}`)
  }

  /** From pages that may be on the phone already, which need no server. */
  async #trackIdsOf({ kind, id, action }: PlayWish): Promise<readonly string[] | undefined> {
    // Undefined means that no ids can be named from here: for a radio, for kinds other than mix,
    // playlist and album, and for an album that isn't found.
    if (action === 'startRadio') return undefined
    const repository = new CarPlayRepository(this.#core)
    if (kind === 'mix') return repository.getMixTrackIds({ mixId: id })
    if (kind === 'tarnPlaylist') return repository.getEditorialPlaylistTrackIds({ objectId: id })
    const album = kind === 'album' ? await libraryKinds.album.find(this.#core, id) : undefined
    return album && (await repository.getAlbumPage(album)).trackRows.map(({ trackId }) => trackId)
  }

  async shuffleAll(_kind: 'album'): Promise<void> {
    accept('album', await orOffline('shuffling albums', shuffleLibrary(this.#core, { signal: this.#signal })))
  }

  async shuffleDownloads(): Promise<void> {
    accept('download', await shuffleDownloads(this.#core, { signal: this.#signal }))
  }

  async resume(): Promise<void> {
    this.#core.transport.resume()
    this.#reportButton('buttonPlay')
  }

  pause(): void {
    this.#core.transport.setPause('Pause')
    this.#reportButton('buttonPause')
  }

  next(): void {
    this.#core.transport.next()
    this.#reportButton('buttonNext')
  }

  previous(): void {
    this.#core.transport.previous()
    this.#reportButton('buttonPrevious')
  }

  seekTo(milliseconds: number): void {
    this.#core.transport.seek(milliseconds)
  }

  playQueueItem(queueItemId: string): void {
    this.#player.playQueueItem(queueItemId)
  }

  setShuffle(isOn: boolean): void {
    this.#core.transport.setShuffleMode(isOn)
  }

  setRepeatMode(mode: RepeatMode): void {
    this.#player.repeat = mode
  }

  setRadio(isOn: boolean): void {
    // While a session runs, switching on changes nothing and switching off ends it as the user's
    // own doing. Without a session just the `autoRadio` setting is changed.
    const { tarnRadio } = this.#core.transport
    if (!tarnRadio.sessionActive) tarnRadio.autoRadio = isOn
    else if (!isOn) tarnRadio.endSession({ byUser: true })
  }

  setFavorite(isFavorite: boolean): void {
    this.#player.setFavorite(isFavorite)
  }

  /** For those who decide whether the music plays. */
  #reportButton(type: TransportControlType): void {
    // Comes after the transport has been told, for play, pause, next and previous; seeking, modes
    // and taps in the queue aren't reported.
    this.#core.transport.notifyCarTransportControl(new TransportControl(type, 'androidAuto'))
  }
}

/**
 * Makes a returned refusal a thrown failure, so both shuffles reject as `play` does.
 */
function accept(what: string, outcome: PlayAllOutcome): void {
  if (outcome !== 'accepted')
    throw new SourceFailure('playbackRejected', `shuffle ${what} not accepted: ${outcome}`)
}
