/*
 * Receives the calls of the car's host and passes them to the repository, which may come, go or be
 * replaced between calls. Each kind of call has its own way to fail: lists carry the error beside
 * their rows, single values reject with a `ChannelError`, requests to play answer 'nothingToPlay',
 * and commands simply resolve. Errors go through `HostErrors` on the way, so a caller here need
 * not handle them again.
 */
import type {
  AndroidAutoAppApiServer,
  ChildrenResult,
  DownloadsAvailability,
  LogEntry,
  PlayDispatch,
  PlayRequest,
  RadioMode,
  RepeatMode,
  SearchQuery,
  SearchResult,
  ShuffleMode,
  UiStringsDto,
} from '#platform/car/android_auto_api.ts'
import { ChannelError } from '#platform/channels/operations.ts'
import { Logger, levels } from '#src/logging/logger.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { type CarConnection, type CarConnections, signInErrorOf } from '../connection.ts'
import type { AndroidAutoRepository } from './android_auto_repository.ts'
import type { BrowseChildren } from './browse/browse_child.ts'
import { BrowseUriCodec } from './browse/browse_uri_codec.ts'
import { SourceFailure } from './domain.ts'
import type { HostErrors } from './host_errors.ts'
import { childrenForHost, playOptionsOf, textsForHost } from './host_records.ts'
import { childrenWithoutCore, resultsWithoutCore } from './without_core.ts'

const logger = LoggingCategory.androidAuto.child('hostCalls')
const nativeLog = LoggingCategory.androidAuto.child('native')

/** Answers all that the car's host asks, with or without a `Core`. What can't be done is told to the driver. */
export class HostCalls implements AndroidAutoAppApiServer {
  /** What there is to browse and to play. */
  repository: AndroidAutoRepository | undefined
  readonly #connections: CarConnections
  readonly #errors: HostErrors

  constructor(connections: CarConnections, errors: HostErrors) {
    this.#connections = connections
    this.#errors = errors
  }

  // — What there is —

  getChildren(mediaId: string): Promise<ChildrenResult> {
    return this.#rows(
      `getChildren(${BrowseUriCodec.describeForLog(mediaId)})`,
      repository => repository.browse.getChildren(mediaId),
      connection => childrenWithoutCore(mediaId, connection),
    )
  }

  /**
   * Only the length of the query goes into the name used for logs and errors, here and in
   * `playFromSearch`.
   */
  search({ rawQuery }: SearchQuery): Promise<SearchResult> {
    return this.#rows(
      `search(len=${rawQuery.length})`,
      repository => repository.browse.search(rawQuery),
      connection => resultsWithoutCore(rawQuery, connection),
    )
  }

  async getDownloadsAvailability(): Promise<DownloadsAvailability> {
    const { repository } = this
    // Having no repository is an ordinary answer here, not a failure, so nothing is reported.
    if (!repository) return 'unavailable'
    return this.#answer('getDownloadsAvailability', 'report', () => repository.downloads.availability())
  }

  resolveArtwork(reference: string, pixels: number): Promise<string> {
    // The driver sees for himself that a picture is missing.
    return this.#answer('resolveArtwork', 'log', async () => {
      // Thrown inside the callback, so that `#answer` logs it and turns it into a `ChannelError`
      // like any other failure.
      if (!this.repository) throw new SourceFailure('notAuthenticated')
      return this.repository.artwork.resolveArtwork(reference, pixels)
    })
  }

  getUiStrings(): UiStringsDto {
    return textsForHost()
  }

  // — Playing —

  playMediaId(mediaId: string, request?: PlayRequest): Promise<PlayDispatch> {
    // Without a request the options stay undefined, and the repository decides.
    return this.#play('playMediaId', repository =>
      repository.playMediaId(mediaId, request && playOptionsOf(request)),
    )
  }

  playFromSearch({ rawQuery }: SearchQuery): Promise<PlayDispatch> {
    return this.#play(`playFromSearch(len=${rawQuery.length})`, repository =>
      repository.playFromSearch(rawQuery),
    )
  }

  play(): Promise<void> {
    return this.#command('play', player => player.resume())
  }

  pause(): Promise<void> {
    return this.#command('pause', player => player.pause())
  }

  next(): Promise<void> {
    return this.#command('next', player => player.next())
  }

  previous(): Promise<void> {
    return this.#command('previous', player => player.previous())
  }

  seekTo(milliseconds: number): Promise<void> {
    return this.#command(`seekTo ${milliseconds}ms`, player => player.seekTo(milliseconds))
  }

  seekToMediaItem(queueItemId: string): Promise<void> {
    return this.#command(`seekToMediaItem ${queueItemId}`, player => player.playQueueItem(queueItemId))
  }

  setShuffleMode(mode: ShuffleMode): Promise<void> {
    return this.#command(`setShuffle ${mode}`, player => player.setShuffle(mode === 'on'))
  }

  setRepeatMode(mode: RepeatMode): Promise<void> {
    return this.#command(`setRepeatMode ${mode}`, player => player.setRepeatMode(mode))
  }

  setRadioMode(mode: RadioMode): Promise<void> {
    return this.#command(`setRadio ${mode}`, player => player.setRadio(mode === 'on'))
  }

  setFavorite(isFavorite: boolean): Promise<void> {
    return this.#command(`setFavorite ${isFavorite ? 'on' : 'off'}`, player => player.setFavorite(isFavorite))
  }

  requestPlaybackResync(): void {
    // Without a repository there is no player to ask, and the call does nothing.
    this.repository?.player.resync()
  }

  // — The host's own log —

  sendLog({ level, message, tag }: LogEntry): void {
    // A tag gets a logger of its own below the native one, so the host's entries can be told apart
    // by origin.
    const log = tag === undefined ? nativeLog : Logger.named(`${nativeLog.fullName}.${tag}`)
    log.log(levels[level], message)
  }

  /** Rows of a `Core` that has ended while they were read are read anew, of what there is now. */
  async #rows(
    what: string,
    read: (repository: AndroidAutoRepository) => Promise<BrowseChildren>,
    withoutCore: (connection: CarConnection) => BrowseChildren,
  ): Promise<ChildrenResult> {
    // Held for the whole read, because the field may change during the `await`. The comparison
    // below depends on this copy.
    const { repository } = this
    try {
      const children = repository ? await read(repository) : withoutCore(this.#connections.current)
      // Starts over with the present repository, or with the rows for none if it has gone. This
      // comes before the error is looked at, so an error in outdated rows is not announced.
      if (repository !== this.repository) return this.#rows(what, read, withoutCore)
      const { error } = children
      // Without a `Core`, the state of the connection says that somebody must sign in.
      const isSaid = !repository && signInErrorOf(this.#connections.current) !== undefined
      // Example: without a repository and with nobody signed in, the rows already say so and no
      // announcement is added. An error that comes from a repository's rows is announced in every
      // case.
      if (error && !isSaid) this.#errors.announce(what, error)
      return childrenForHost(children)
    } catch (error) {
      // The host gets an empty list with the error, not a rejected promise.
      return { items: [], error: this.#errors.report(what, error) }
    }
  }

  /** A failure comes back as the answer. */
  async #answer<T>(what: string, note: 'log' | 'report', ask: () => Promise<T>): Promise<T> {
    try {
      // The `await` is needed: a promise returned without it would reject outside this `try`, and
      // the error would reach the host unconverted.
      return await ask()
    } catch (error) {
      // `note` picks the method of `HostErrors`: 'log' for what the driver need not be told,
      // 'report' for the rest. An error without a message gets one made from `what`, such as
      // "resolveArtwork failed".
      const { code, message = `${what} failed` } = this.#errors[note](what, error)
      throw new ChannelError(code, message)
    }
  }

  async #play(
    what: string,
    play: (repository: AndroidAutoRepository) => Promise<PlayDispatch>,
  ): Promise<PlayDispatch> {
    try {
      // `#present` is called within the `try`, so a missing repository is reported like a failed
      // attempt to play.
      return await play(this.#present())
    } catch (error) {
      this.#errors.report(what, error)
      return 'nothingToPlay'
    }
  }

  /**
   * Resolves even if the command failed; the host learns of it through the report alone. `act` may
   * return a promise or a plain value, as `await` takes both.
   */
  async #command(what: string, act: (player: AndroidAutoRepository['player']) => unknown): Promise<void> {
    try {
      logger.info(what)
      await act(this.#present().player)
    } catch (error) {
      this.#errors.report(what, error)
    }
  }

  /**
   * Gives the repository or throws the reason why there is none: the sign-in error if the
   * connection has one, otherwise 'connecting'. Call it only where a `catch` reports the failure,
   * as `#play` and `#command` do.
   */
  #present(): AndroidAutoRepository {
    if (this.repository) return this.repository
    throw new SourceFailure(signInErrorOf(this.#connections.current)?.code ?? 'connecting')
  }
}
