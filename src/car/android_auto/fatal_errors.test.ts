import { Subject } from 'rxjs'
import { expect, test, vi } from 'vitest'
import { Logger } from '#src/logging/logger.ts'
import type { NowPlaying, SourceError } from './domain.ts'
import { nowPlayingWithErrors } from './fatal_errors.ts'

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
  play('stopped', { code: 'notFound' })
  fatalErrors.next({ code: 'offline' })
  play('stopped', { code: 'notFound' })
  play('playing', { code: 'notFound' })
  expect(told).toEqual(['stopped, notFound', 'stopped, offline', 'stopped, offline', 'playing'])
  expect(warning).toHaveBeenCalledTimes(3)
})
