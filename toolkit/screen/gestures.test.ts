/*
 * Plays touches against lists of claims and compares what the claims were told, in order. `pan`
 * and `tap` make claims that write each call into the shared `heard`, and `play` sends one pointer
 * through a `Contest`, which a test may then move on or lift. Time is given by hand in two ways
 * that don't know of each other: the numbers passed to the contest, and the fake timers behind
 * long and double taps.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Claims, PanClaim, Point, TapClaim, Touch } from './gestures.ts'
import { Contest } from './gestures_contest.ts'

let heard: string[]
beforeEach(() => {
  heard = []
  vi.useFakeTimers()
})
// A single tap that waits for a second one outlives its contest, in a variable of the module.
// Running the timers out here keeps it from reaching the next test; it has to happen while they
// are still the fake ones.
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

const round = ({ x, y }: Point) => `${Math.round(x)},${Math.round(y)}`

/**
 * The given claim is spread last, so a test can replace a recording handler with its own.
 */
function pan(name: string, claim: Partial<PanClaim> & { axis: PanClaim['axis'] }): PanClaim {
  return {
    onStart: () => void heard.push(`${name} start`),
    onMove: step => void heard.push(`${name} ${round(step)}`),
    onEnd: velocity => void heard.push(`${name} end ${round(velocity)}`),
    onCancel: () => void heard.push(`${name} cancel`),
    ...claim,
  }
}

/**
 * Only the named outcomes become handlers, as their mere presence decides who gets the tap and
 * whether it waits. `onUp` is heard in any case.
 */
function tap(name: string, ...outcomes: ('onTap' | 'onLongPress' | 'onDoubleTap')[]): TapClaim {
  const claim: TapClaim = { onUp: () => void heard.push(`${name} up`) }
  for (const outcome of outcomes) claim[outcome] = () => void heard.push(`${name} ${outcome}`)
  return claim
}

/** Down at 100,100 and then along these places, 10 ms apart. */
function play(claims: Claims[], places: [x: number, y: number][] = [], isMouse = false): Contest {
  const start = { x: 100, y: 100 }
  const touch = { ...start, id: 1, isMouse, start, startTime: 0, time: 0 } as Touch
  const contest = new Contest(touch, claims)
  for (const [index, [x, y]] of places.entries()) contest.move(x, y, (index + 1) * 10)
  return contest
}

// A finger's slop of 12 is taken off the first step: 22 to the right is heard as 10. For the
// slider the way is mostly vertical, 24 by 30, but no claim is vertical, so its 24 across count
// and leave 12.
describe('who wins', () => {
  test.each<[string, Claims[], [number, number][], string[]]>([
    [
      'the innermost along the way that the finger goes',
      [
        { pan: pan('list', { axis: 'vertical' }) },
        { pan: pan('pager', { axis: 'horizontal' }) },
        { pan: pan('outer', { axis: 'horizontal' }) },
      ],
      [[122, 105]],
      ['pager start', 'pager 10,0'],
    ],
    [
      'the next one around when the inner one is at its end',
      [
        { pan: pan('inner', { axis: 'horizontal', accepts: way => way.x < 0 }) },
        { pan: pan('outer', { axis: 'horizontal' }) },
      ],
      [[122, 100]],
      ['outer start', 'outer 10,0'],
    ],
    [
      'a claim across the way, where nobody wants that direction',
      [{ pan: pan('slider', { axis: 'horizontal' }) }],
      [[124, 130]],
      ['slider start', 'slider 12,0'],
    ],
    [
      'a handle with the first movement',
      [{ pan: pan('handle', { axis: 'vertical', slop: 0 }) }, { pan: pan('list', { axis: 'vertical' }) }],
      [[100, 101]],
      ['handle start', 'handle 0,1'],
    ],
    [
      'a scroller that still runs, at once',
      [{ tap: tap('row', 'onTap') }, { pan: pan('list', { axis: 'vertical', takesDown: () => true }) }],
      [],
      ['list start'],
    ],
  ])('%s', (_, claims, places, expected) => {
    play(claims, places)
    expect(heard).toEqual(expected)
  })

  // For the mouse the list isn't even a candidate, so 50 pixels, far beyond its slop, start
  // nothing.
  test('a mouse selects text where there is some; a finger scrolls there', () => {
    const claims = [{ selectsText: true }, { pan: pan('list', { axis: 'vertical' }) }]
    play(claims, [[100, 150]], true)
    expect(heard).toEqual([])
    play(claims, [[100, 150]])
    expect(heard[0]).toBe('list start')
  })
})

describe('short touches', () => {
  const row = { tap: tap('row', 'onTap', 'onLongPress') }
  const button = { tap: tap('button', 'onTap') }

  // The button takes taps and the row long presses, so both follow the same touch. Once the press
  // is told, 200 pixels of movement and the lift add nothing.
  test('a tap goes to the innermost, a long press to the innermost that wants one, and never taps as well', () => {
    play([button, row]).up(101, 100, 20)
    expect(heard).toEqual(['button up', 'button onTap'])
    heard = []
    const contest = play([button, row])
    vi.advanceTimersByTime(500)
    contest.move(100, 300, 600)
    contest.up(100, 300, 700)
    expect(heard).toEqual(['button up', 'row onLongPress'])
  })

  // The fake timers stand still here, so the long press comes from the event times alone: first at
  // a lift in the same place, then at a movement that would otherwise have scrolled the list.
  test('a long press is one as well when the page was too busy to count the time', () => {
    play([row]).up(100, 100, 500)
    play([row, { pan: pan('list', { axis: 'vertical' }) }], []).move(100, 150, 600)
    expect(heard).toEqual(['row up', 'row onLongPress', 'row up', 'row onLongPress'])
  })

  // After a hold the whole 30 is passed on, with no slop taken off. The speed is 0 because the
  // lift comes 100 ms after the last movement.
  test('a handle that is held is dragged; what lies around it has no long press of that', () => {
    const handle = { pan: pan('handle', { axis: 'vertical', slop: 0, takesHold: () => true }) }
    const contest = play([handle, row])
    vi.advanceTimersByTime(500)
    contest.move(100, 130, 600)
    contest.up(100, 130, 700)
    expect(heard).toEqual(['row up', 'handle start', 'handle 0,30', 'handle end 0,0'])
  })

  // 25 pixels are beyond the 18 a tap may stray, and coming back to the start doesn't revive it.
  test('one that moves away is none, also when nobody wants the movement', () => {
    play([row], [[100, 125]]).up(100, 100, 20)
    expect(heard).toEqual(['row up'])
  })

  // Both touches must bring the same claim object, as they are matched by identity. The long wait
  // after the double tap shows that no single tap comes late; the button's touch delivers the
  // waiting one as it goes down.
  test('a second tap soon after makes a double tap; alone, or followed by something else, the first still counts', () => {
    const handle = { tap: tap('handle', 'onTap', 'onDoubleTap') }
    play([handle]).up(100, 100, 10)
    play([handle]).up(100, 100, 10)
    vi.advanceTimersByTime(1000)
    expect(heard).toEqual(['handle up', 'handle up', 'handle onDoubleTap'])
    heard = []
    play([handle]).up(100, 100, 10)
    play([button]).up(100, 100, 10)
    expect(heard).toEqual(['handle up', 'handle onTap', 'button up', 'button onTap'])
    heard = []
    play([handle]).up(100, 100, 10)
    vi.advanceTimersByTime(300)
    expect(heard).toEqual(['handle up', 'handle onTap'])
  })
})

describe('pans', () => {
  const list = pan('list', { axis: 'vertical' })

  test.each([
    ['keeps the speed of its last stretch', 50, 'list end 0,2000'],
    ['has none left after a rest', 150, 'list end 0,0'],
  ])('a release %s', (_, time, expected) => {
    // From 100 to 180 in 40 ms makes 2000 a second. Lifted at 50, the finger has rested for 10 ms;
    // at 150, for 110.
    const places = [120, 140, 160, 180].map(y => [100, y] as [number, number])
    play([{ pan: list }], places).up(100, 180, time)
    expect(heard.at(-1)).toBe(expected)
  })

  // 32 down less the slop is 20; the sheet takes 10 of it before the list, the list 5, and the
  // last 5 return to the sheet. The list hears of no end until the sheet calls `goOn`.
  test('a sheet moves before the scroller in it, takes what that leaves, and passes its fling on', () => {
    let goOn: ((velocity: Point) => void) | undefined
    const scroller = pan('list', {
      axis: 'vertical',
      onMove: step => {
        heard.push(`list ${round(step)}`)
        return { x: 0, y: step.y - 5 }
      },
    })
    const sheet: Claims = {
      partner: {
        axis: 'vertical',
        before: step => ({ x: 0, y: step.y - 10 }),
        after: rest => void heard.push(`sheet ${round(rest)}`),
        takesEnd: (_, next) => {
          goOn = next
          return true
        },
      },
    }
    play([{ pan: scroller }, sheet], [[100, 132]]).up(100, 132, 20)
    expect(heard).toEqual(['list start', 'list 0,10', 'sheet 0,5'])
    goOn?.({ x: 0, y: 300 })
    expect(heard.at(-1)).toBe('list end 0,300')
  })
})
