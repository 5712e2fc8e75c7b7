/*
 * Checks how long an error of the playback stays in view and how often it is logged. The first
 * test drives both input streams by hand and compares each push as "status, code"; the second
 * feeds `HostErrors` directly.
 */
import { Subject } from 'rxjs'
import { afterEach, expect, test, vi } from 'vitest'
import { Logger } from '#src/logging/logger.ts'
import type { NowPlaying, SourceError } from './domain.ts'
import { nowPlayingWithErrors } from './fatal_errors.ts'
import { HostErrors } from './host_errors.ts'

afterEach(() => {
  vi.restoreAllMocks()
})

test('what has ended the music is told at once, and until something plays again', () => {
  const nowPlaying = new Subject<NowPlaying>()
  const fatalErrors = new Subject<SourceError>()
  const told: string[] = []
  nowPlayingWithErrors({ nowPlaying, fatalErrors }).subscribe(({ status, error }) =>
    told.push(error ? `${status}, ${error.code}` : status),
  )
  const play = (status: NowPlaying['status'], error?: SourceError) =>
    nowPlaying.next({ status, error } as NowPlaying)
  play('playing')
  fatalErrors.next({ code: 'offline' })
  play('paused')
  play('stopped')
  // Loading already ends the error, so the pause after it comes without one.
  play('loading')
  play('paused')
  expect(told.splice(0)).toEqual([
    'playing',
    'playing, offline',
    'paused, offline',
    'stopped, offline',
    'loading',
    'paused',
  ])

  const warning = vi.spyOn(Logger.prototype, 'warning').mockImplementation(() => {})
  // An error within `NowPlaying` is shown only while nothing fatal is retained and nothing plays.
  // Each of the three pushes that carry one logs a warning, the fatal error none.
  play('stopped', { code: 'notFound' })
  fatalErrors.next({ code: 'offline' })
  play('stopped', { code: 'notFound' })
  play('playing', { code: 'notFound' })
  expect(told).toEqual(['stopped, notFound', 'stopped, offline', 'stopped, offline', 'playing'])
  expect(warning).toHaveBeenCalledTimes(3)
})

test('an error that stays in sight is in the log once', () => {
  const warning = vi.spyOn(Logger.prototype, 'warning').mockImplementation(() => {})
  const errors = new HostErrors(undefined as never)
  const offline = { code: 'offline' } as const
  // The repeated error is silent. After an interval without one it is logged again, and so is the
  // same code with another message.
  for (const error of [offline, offline, undefined, offline, { ...offline, message: 'no net' }])
    errors.notePlayback(error)
  const line = 'onPlaybackStateChanged: offline'
  expect(warning.mock.calls).toEqual([[line], [line], [`${line}: no net`]])
})
