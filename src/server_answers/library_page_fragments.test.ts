/*
 * Plays server pages to `libraryPageJsonsOf` and `libraryPageJsonOf` piece by piece and checks
 * which parts they answer with and at what moment; a last test covers the order of `sortedIdsOf`.
 * Fragments come through a `Subject` or a finished `from`, while a virtual clock takes the place
 * of the real one, so that settling, time limit and lingering can be checked to the millisecond.
 * The JSON of `live` and `stored` says in `from` where it came from, which tells the answers
 * apart.
 */
import { from, Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { libraryPageJsonOf, libraryPageJsonsOf, sortedIdsOf } from './library_page_fragments.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const fragmentOf = (type: string, json: unknown, isFromCache = false) =>
  new ResponseFragment(
    {},
    {
      headers: { 'x-tarnhaus-fragment-type': [type] },
      body: new TextEncoder().encode(JSON.stringify(json)),
    },
    { isFromCache },
  )
/**
 * A part without a body is there but has nothing to say, which differs from a part that never
 * comes.
 */
const empty = (type: string, isFromCache = false) =>
  new ResponseFragment(
    {},
    { headers: { 'x-tarnhaus-fragment-type': [type] }, body: new Uint8Array() },
    { isFromCache },
  )
const live = (type: string, json: unknown = { from: 'server' }) => fragmentOf(type, json)
const stored = (type: string) => fragmentOf(type, { from: 'cache' }, true)

/**
 * A number lets that many milliseconds pass; 'end' completes the page and 'fail' breaks it off
 * with an error.
 */
type Step = ResponseFragment | number | 'end' | 'fail'

// Each row is played with `ids` wanted, `names` alongside, 1000 milliseconds to settle and a limit
// of 5000. Settling starts with the first fragment that leaves nothing wanted missing and isn't
// started anew: a live `ids` right after a stored one is still given at 1000.
test.each<[what: string, steps: Step[], answer: unknown]>([
  ['a stored part after a while', [stored('ids'), 1000], { ids: 'cache' }],
  ['nothing before that', [stored('ids'), 999], 'nothing'],
  [
    'a live part at once, when its companions are there',
    [live('names'), live('ids')],
    { ids: 'server', names: 'server' },
  ],
  ['a live part without its companions after a while', [stored('ids'), live('ids'), 1000], { ids: 'server' }],
  [
    'a live part beside a stored one',
    [stored('names'), live('ids'), 'end'],
    { ids: 'server', names: 'cache' },
  ],
  ['a live part after a while, though a companion never comes', [live('ids'), 1000], { ids: 'server' }],
  ['no JSON for parts without a body', [empty('ids'), live('names')], { names: 'server' }],
  [
    'a stored part that a live one without content takes nothing from',
    [stored('ids'), live('ids', null), live('names')],
    { ids: 'cache', names: 'server' },
  ],
  [
    'a part that comes a second time without content',
    [live('ids'), empty('ids'), live('names')],
    { ids: 'server', names: 'server' },
  ],
  ['nothing for a part that is no object', [live('ids', [1]), live('names'), 10], 'nothing'],
  ['none when the page ends without it', [live('names'), 'end'], undefined],
  ['what there is when the page breaks off', [live('ids'), 'fail'], { ids: 'server' }],
  ['the failure when there is nothing', [live('names'), 'fail'], 'Error: broken'],
  ['what there is when the time is up', [live('ids'), 5000], { ids: 'server' }],
  ['a failure when the time is up', [5000], 'TimeoutError: no ids fragment'],
])('gives %s', async (_, steps, expected) => {
  const page = new Subject<ResponseFragment>()
  // Marks a promise that is still open, since undefined is itself an answer: the page ended
  // without `ids`.
  let answer: unknown = 'nothing'
  libraryPageJsonsOf(page, 'ids', 1000, 5000, { alongside: ['names'] }).then(
    jsons => {
      answer = jsons && Object.fromEntries([...jsons].map(([type, json]) => [type, json['from']]))
    },
    error => {
      answer = String(error)
    },
  )
  for (const step of steps) {
    if (step instanceof ResponseFragment) page.next(step)
    else if (step === 'end') page.complete()
    else if (step === 'fail') page.error(new Error('broken'))
    else await time.advance(step)
  }
  // A result reaches `answer` through promise callbacks, which get their turn only with an await.
  await time.advance(0)
  expect(answer).toEqual(expected)
})

test('a page may be wanted for several parts, all of which must come unless fewer are enough', async () => {
  const wanted = ['ids', 'names']
  const read = async (parts: ResponseFragment[], options?: { mayLack: string[] }) => {
    // `from` completes right after the last part, so a page that lacks something is answered at
    // its end and no time has to pass.
    const jsons = await libraryPageJsonsOf(from(parts), wanted, 1000, undefined, options)
    return jsons && [...jsons.keys()]
  }
  expect(await read([live('ids'), live('names')])).toEqual(wanted)
  expect(await read([live('ids')])).toBeUndefined()
  expect(await read([live('ids')], { mayLack: ['names'] })).toEqual(['ids'])
  expect(await read([empty('ids')], { mayLack: ['names'] })).toEqual([])
  expect(await read([live('ids')], { mayLack: ['ids'] })).toBeUndefined()
  // Having none of the wanted parts isn't excused even though `mayLack` names both: at least one
  // has to be there.
  expect(await read([live('others')], { mayLack: wanted })).toBeUndefined()
})

test.each([
  ['a stored part at once', [stored('ids'), empty('names', true)], 0, 'cache'],
  ['what the server has by now of one that was empty', [empty('ids', true), live('ids')], 0, 'server'],
  ['nothing of that one yet', [empty('ids', true)], 999, undefined],
  ['the empty one if nothing newer comes', [empty('ids', true)], 1000, 'empty'],
])('who is content with what is stored gets %s', async (_, parts, milliseconds, expected) => {
  const page = new Subject<ResponseFragment>()
  const options = { alongside: ['names'], storedWillDo: true }
  let answer: unknown
  void libraryPageJsonsOf(page, 'ids', 1000, undefined, options).then(jsons => {
    answer = jsons?.get('ids')?.['from'] ?? 'empty'
  })
  // An empty stored `names` is enough with `storedWillDo` because it is only alongside; a wanted
  // `ids` that is stored empty still waits for a live one or for the 1000 milliseconds to pass.
  page.next(empty('names', true))
  for (const part of parts) page.next(part)
  await time.advance(milliseconds)
  expect(answer).toBe(expected)
})

test('a page is read on for a while after the answer', async () => {
  const page = new Subject<ResponseFragment>()
  const answer = libraryPageJsonOf(page, 'ids')
  page.next(live('ids'))
  expect(await answer).toEqual({ from: 'server' })
  // The 20,000 milliseconds count from the answer: at 19,999 the page is still subscribed to, one
  // later it is let go, and no timer is left behind.
  await time.advance(19_999)
  expect(page.observed).toBe(true)
  await time.advance(1)
  expect(page.observed).toBe(false)
  expect(time.pendingTimers).toBe(0)
})

test('sorted ids come first with what they are sorted by', () => {
  expect(sortedIdsOf({ primarySort: ['a'] })).toEqual(['a'])
  expect(sortedIdsOf({ primarySort: ['a', 'b'], fallbackSort: ['c'] })).toEqual(['a', 'b', 'c'])
})
