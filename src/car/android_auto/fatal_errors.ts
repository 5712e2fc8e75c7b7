/*
 * Merges what plays with the errors that end the music into one stream. Each subscriber has a
 * state of its own: the last push, and the fatal error retained until playback is active.
 */
import { Observable, Subscription } from 'rxjs'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { NowPlaying, SourceError } from './domain.ts'

const log = LoggingCategory.androidAuto.child('repository')

interface Player {
  readonly nowPlaying: Observable<NowPlaying>
  /** What has ended the music. */
  readonly fatalErrors: Observable<SourceError>
}

const isActive = ({ status }: NowPlaying): boolean => status === 'playing' || status === 'loading'

const nameOf = ({ code }: SourceError): string => `SourceErrorCode.${code}`

/** What plays, or else what has ended the music: that stays to be seen until something plays or loads again. */
export const nowPlayingWithErrors = ({ nowPlaying, fatalErrors }: Player): Observable<NowPlaying> =>
  new Observable(listener => {
    let last: NowPlaying | undefined
    let fatal: SourceError | undefined
    const push = (playing: NowPlaying, error: SourceError | undefined) => {
      // Kept so that a fatal error can be told at once, with the status unchanged: after 'playing'
      // comes 'playing' with the error.
      last = { ...playing, error }
      listener.next(last)
    }
    const onPlaying = (playing: NowPlaying) => {
      const { error: own } = playing
      // Must come before the log text and the push, which both go by `fatal`.
      if (isActive(playing)) fatal = undefined
      if (own) {
        const retained = fatal ? `The retained ${nameOf(fatal)} takes precedence` : 'Pushed unchanged'
        const outcome = isActive(playing) ? 'Dropped — the push reports active playback' : retained
        log.warning(
          `TransportSource populated NowPlaying.error (${nameOf(own)}); failures belong on fatalErrors. ${outcome}`,
        )
      }
      push(playing, isActive(playing) ? undefined : (fatal ?? own))
    }
    const onFatal = (error: SourceError) => {
      fatal = error
      // Before the first push there is nothing to attach the error to. It waits in `fatal` and
      // goes out with that push, unless playback is active by then.
      if (last) push(last, error)
    }
    const onFailure = (failure: unknown) => listener.error(failure)
    const subscription = new Subscription()
    // Subscribed first, so that a stream which emits at once has set `last` before a fatal error
    // arrives. A failure of either stream ends the result; the completion of one is not passed on.
    subscription.add(nowPlaying.subscribe({ next: onPlaying, error: onFailure }))
    subscription.add(fatalErrors.subscribe({ next: onFatal, error: onFailure }))
    return subscription
  })
