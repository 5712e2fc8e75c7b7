/*
 * Plays a fake page against the output on a virtual clock, so that seconds of music and of absence
 * pass without waiting. What the output sends to the page gathers in sent, what it reports in
 * heard, and how often it gave the page up in lost. A test connects the page through isConnected,
 * lets it speak through reports, and then compares these.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import type { SoundCommand, SoundReport } from '#common/sound.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { type PageSound, SoundOutput } from './sound_output.ts'

let time: VirtualClock
let output: SoundOutput
let heard: SoundReport[]
let lost = 0
let page: PageSound &
  Record<'isConnected' | 'isHeldBack', ValueNotifier<boolean>> & { reports: Subject<SoundReport> }
let sent: SoundCommand[]

beforeEach(() => {
  time = new VirtualClock().install()
  sent = []
  page = {
    isConnected: new ValueNotifier(false),
    isHeldBack: new ValueNotifier(false),
    reports: new Subject(),
    send: command => sent.push(command),
  }
  output = new SoundOutput()
  output.onLost = () => lost++
  heard = []
  lost = 0
  output.reports.subscribe(report => heard.push(report))
  // The page isn't connected yet, so the output stays with its clock. As nothing moves, no
  // countdown to a loss begins either.
  output.usePage(page)
})
afterEach(() => time.restore())

const sound = (id: number) => ({ id, address: `sound/${id}`, lengthMs: 10_000, gainDb: 0 })

test('what plays goes over to a page that comes, and stays where it is when the page goes', async () => {
  output.send({ type: 'volume', level: 0.5 })
  output.send({ type: 'play', sound: sound(1), at: 2000, isPaused: false })
  output.send({ type: 'queue', sound: sound(2) })
  await time.advance(3000)
  page.isConnected.value = true
  // What lasts comes first, then the sound that plays, then the queued one. The clock has brought
  // the sound from 2000 to 2000 + 3000 = 5000.
  expect(sent).toEqual([
    { type: 'volume', level: 0.5 },
    { type: 'play', sound: sound(1), at: 5000, isPaused: false },
    { type: 'queue', sound: sound(2) },
  ])
  page.reports.next({ type: 'ended', id: 1 })
  page.reports.next({ type: 'time', id: 2, at: 7000, isClipping: false })
  await time.advance(5000)
  expect(heard.at(-1)).toEqual({ type: 'time', id: 2, at: 7000, isClipping: false })

  page.isConnected.value = false
  await time.advance(2900)
  // An absence of 2900 ms is still below the patience of 3000, and the clock has gone on from 7000
  // meanwhile.
  expect([lost, heard.at(-1)]).toEqual([0, { type: 'time', id: 2, at: 9500, isClipping: false }])
  page.isConnected.value = true
  await time.advance(5000)
  page.isConnected.value = false
  await time.advance(3000)
  expect(lost).toBe(1)
})

test('what a page says of a sound that was sought is heard once it has gone there', () => {
  page.isConnected.value = true
  output.send({ type: 'play', sound: sound(1), at: 0, isPaused: false })
  output.send({ type: 'seek', id: 1, at: 8000.4 })
  const started = (at: number) => ({ type: 'started', id: 1, at }) as const
  const now = (at: number) => ({ type: 'time', id: 1, at, isClipping: false }) as const
  // The wished place is compared rounded, 8000.4 as 8000. So started(0) and now(300) are dropped,
  // and started(8000) lets reports through again.
  for (const report of [started(0), now(300), started(8000), now(8400)]) page.reports.next(report)
  expect(heard).toEqual([started(8000), now(8400)])
})

test('what nothing more comes of, as in a tunnel, stays where it is while the page is loaded anew', async () => {
  const waiting = (at: number) => ({ type: 'time', id: 1, at, isClipping: false, isWaiting: true }) as const
  page.isConnected.value = true
  output.send({ type: 'play', sound: sound(1), at: 0, isPaused: false })
  page.reports.next(waiting(4000))
  output.send({ type: 'seek', id: 1, at: 6000 })
  // Only the second is about the new place.
  for (const at of [4000, 6000]) page.reports.next(waiting(at))
  page.isConnected.value = false
  // The clock gets a waiting sound as paused, or these 2000 ms would move it on from 6000. The
  // page gets it unpaused again, as no command has paused it.
  await time.advance(2000)
  expect(heard).toEqual([waiting(4000), waiting(6000)])
  page.isConnected.value = true
  expect(sent.slice(-2)).toEqual([
    { type: 'play', sound: sound(1), at: 6000, isPaused: false },
    { type: 'queue', sound: undefined },
  ])
})

test('a silent output leaves the page alone', async () => {
  output.isSilent = true
  page.isConnected.value = true
  output.send({ type: 'play', sound: sound(3), at: 0, isPaused: false })
  await time.advance(10_000)
  expect(sent).toEqual([])
  // The clock plays the 10,000 ms to their end. A connected page that is merely passed over
  // doesn't count as lost.
  expect([heard.at(-1), lost]).toEqual([{ type: 'ended', id: 3 }, 0])
})

test('whoever hears nothing can learn why, but not that the page is away for a moment', async () => {
  const whys = [output.silence.value]
  output.silence.addListener(() => whys.push(output.silence.value))
  page.isConnected.value = true
  page.isHeldBack.value = true
  page.isHeldBack.value = false
  page.isConnected.value = false
  await time.advance(2900)
  page.isConnected.value = true
  page.isConnected.value = false
  await time.advance(2900)
  // The first absence of 2900 ms adds nothing, and the page's return ends its countdown. The
  // second one reaches 3000 only with the 100 below.
  expect(whys).toEqual(['closed', undefined, 'untouched', undefined])
  await time.advance(100)
  expect(whys.at(-1)).toBe('closed')
})
