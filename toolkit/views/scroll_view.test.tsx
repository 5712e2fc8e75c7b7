/*
 * Mounts scrollers with lazy lists, grids and a pager in a test tree, then checks the text, wire
 * props and notifications that come out. Movement comes from two sides: `screen.scroll` plays a
 * person's scrolling and is awaited, while `ScrollHandle` moves the positions attached to it at
 * once or over time. Arrays and sets outside the rendered tree record what was asked for, built,
 * heard or settled, and some are emptied with `splice(0)` so that the next check sees just what
 * came after it.
 */
import { useState } from 'react'
import { afterEach, describe, expect, test } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { mount } from '../testing/mount.tsx'
import { NotificationListener } from '../tree/inherited.tsx'
import { Pressable, Text, View } from './basic.ts'
import { LazyGrid, LazyList, useStaysBuilt } from './lazy_list.tsx'
import { Pager } from './pager.tsx'
import { ScrollHandle } from './scroll_handle.ts'
import { ScrollNotification, ScrollView } from './scroll_view.tsx'

// One test swaps the failure sink for a silent one; without this reset, failures in later tests
// would go unheard.
afterEach(() => setFailureSink(undefined))

/**
 * Its tap count lives in component state, so a row that was dropped and built again would show 0.
 */
function Row({ index, stays = false }: { index: number; stays?: boolean }) {
  const [taps, setTaps] = useState(0)
  useStaysBuilt(stays)
  return (
    <Pressable testID={`row_${index}`} onPress={() => setTaps(taps + 1)}>
      <Text>{taps} taps</Text>
    </Pressable>
  )
}

describe('a long list', () => {
  test('has only the rows near the window, and keeps those that ask for it', async () => {
    const screen = mount(
      <ScrollView testID="list">
        <LazyList count={25_000} rowExtent={50} render={index => <Row index={index} stays={index === 3} />} />
      </ScrollView>,
    )
    const shown = () => screen.allById(/^row_/).map(({ props }) => Number(String(props.testID).slice(4)))
    expect(shown().length).toBeLessThan(30)
    await screen.tap('row_3')
    // At 50 a row, offset 500,000 is the top of row 10,000.
    await screen.scroll('list', 500_000)
    expect(shown()).toContain(10_000)
    expect(shown().filter(index => index < 9_000)).toEqual([3])
    await screen.scroll('list', 0)
    expect(screen.byId('row_3').text).toBe('1 taps')
  })

  test('ends where nothing comes any more, wherever that has moved to', () => {
    // Shared by all five ends and free of duplicates, so it holds the distinct indexes asked for
    // over the whole test.
    const asked = new Set<number>()
    const show = (end: number) => (
      <ScrollView>
        <LazyList
          rowExtent={300}
          render={index => {
            asked.add(index)
            return index < end && <Text>{index} </Text>
          }}
        />
        <Text>end</Text>
      </ScrollView>
    )
    const list = () => screen.all(({ type }) => type === 'lazy')[0]!.wireProps
    const screen = mount(show(2))
    expect(screen.text).toBe('0 1 end')
    // Covers a far end, shrinking, an empty list and growth out of nothing, in one mounted tree.
    for (const end of [700, 5, 0, 3]) {
      screen.show(show(end))
      expect(list().count).toBe(end)
    }
    expect(screen.text).toBe('0 1 2 end')
    // Finding the end takes a few tries, not one for each row.
    expect(asked.size).toBeLessThan(60)
  })

  test('may have an entry twice, of which nothing stays behind', () => {
    // The letters are the keys, so 'abac' has key a twice. React doesn't support duplicate keys
    // among siblings and may leave a stale copy behind, which the exact text would reveal.
    const list = (letters: string) => (
      <LazyList count={letters.length} render={index => <Text key={letters[index]}>{letters[index]}</Text>} />
    )
    const screen = mount(list('abac'))
    for (const letters of ['baca', 'cd', 'aada', 'da']) {
      screen.show(list(letters))
      expect(screen.text).toBe(letters)
    }
  })

  test('a row that fails costs only itself', () => {
    setFailureSink(() => {})
    const screen = mount(
      <ScrollView>
        <LazyGrid
          columns={2}
          count={4}
          render={index => {
            if (index === 1) throw new Error('no')
            return <Text>{index}.</Text>
          }}
        />
      </ScrollView>,
    )
    expect(screen.text).toBe('0.This could not be shown.2.3.')
  })

  test('lists that come together build no more than the window shows', () => {
    const list = (name: string, end: number) => (
      <LazyList rowExtent={100} render={index => index < end && <Text>{`${name}${index} `}</Text>} />
    )
    const screen = mount(
      <ScrollView initialOffset={950}>
        {list('a', 12)}
        {list('b', 3)}
        {list('c', 50)}
        {list('d', 50)}
      </ScrollView>,
    )
    // The twelve rows of a span 0 to 1200, so 950 falls within a9. Then b spans 1200 to 1500 and c
    // starts there; its 50 rows use up the rest of the window, and d gets nothing.
    expect(screen.text).toBe('a9 a10 a11 b0 b1 b2 c0 c1 c2 ')
  })

  test('a new range builds only the rows that come with it', async () => {
    const built: number[] = []
    // A component of its own, so that `built` counts renderings of rows and not calls of the
    // list's `render`.
    const Counted = ({ index }: { index: number }) => {
      built.push(index)
      return <Text>{index}</Text>
    }
    const screen = mount(
      <ScrollView testID="list">
        <LazyList count={100} rowExtent={100} render={index => <Counted index={index} />} />
      </ScrollView>,
    )
    const first = built.splice(0).length
    await screen.scroll('list', 300)
    expect(built.length).toBeLessThan(first / 2)
  })
})

describe('a scroll handle', () => {
  test('tells of everything in order, and bears none and several scrollers', async () => {
    const handle = new ScrollHandle()
    const heard: string[] = []
    // Written down as text at once, because the position is one object that goes on changing. The
    // depth is 1 as the outer scroller lies between.
    const hear = ({ change, depth, position }: ScrollNotification) => {
      heard.push(`${change} ${position.offset} ${position.isByUser ? 'person' : 'phone'} ${depth}`)
    }
    const show = (names: string[]) => (
      <NotificationListener of={ScrollNotification} onNotification={hear}>
        <ScrollView testID="outer">
          {names.map(name => (
            <ScrollView key={name} testID={name} horizontal handle={handle}>
              <View />
            </ScrollView>
          ))}
        </ScrollView>
      </NotificationListener>
    )
    const screen = mount(show([]))
    expect([handle.offset, handle.position]).toEqual([undefined, undefined])
    // Without a scroller this reaches nobody and isn't kept for later: 'a' starts at 0 below.
    handle.jumpTo(100)
    screen.show(show(['a']))
    handle.jumpTo(100)
    expect(heard.splice(0)).toEqual(['start 0 phone 1', 'update 100 phone 1', 'end 100 phone 1'])
    await screen.scroll('a', 40)
    // The extents are heard at 100 because the report that starts the scrolling brings them,
    // before the offset moves to 40. 'end' still says person, since `#rest` clears `isByUser`
    // after telling of it.
    expect(heard.splice(0)).toEqual([
      'start 100 person 1',
      'extents 100 person 1',
      'update 40 person 1',
      'end 40 person 1',
    ])
    expect(handle.position).toMatchObject({ offset: 40, isScrolling: false, isByUser: false })
    screen.show(show(['a', 'b']))
    // With two scrollers there is no single position to read, though `jumpTo` still moves both.
    expect(handle.offset).toBeUndefined()
    handle.jumpTo(0)
    expect(handle.positions.map(({ offset }) => offset)).toEqual([0, 0])
    screen.show(show(['b']))
    expect(handle.offset).toBe(0)
  })

  test('a motion without a page takes its time, and can be ended', async () => {
    const time = new VirtualClock().install()
    try {
      const handle = new ScrollHandle()
      mount(
        <ScrollView handle={handle}>
          <View />
        </ScrollView>,
      )
      const ends: string[] = []
      const go = (name: string, offset: number, signal?: AbortSignal) =>
        void handle
          .animateTo(offset, { duration: 200, signal })
          .then(arrived => ends.push(`${name} ${arrived}`))
      go('whole', 50)
      // With no page connected, the timer runs for the bare duration, without the grace added to
      // it, so 200 is enough.
      await time.advance(200)
      const stop = new AbortController()
      go('stopped', 80, stop.signal)
      await time.advance(100)
      stop.abort()
      // Gives way at once to the next motion, which settles it with false before starting its own
      // timer.
      go('replaced', 90)
      go('last', 70)
      await time.advance(500)
      expect(ends).toEqual(['whole true', 'stopped false', 'replaced false', 'last true'])
      // An offset is written when a motion's timer fires. The timers for 80 and 90 were cancelled,
      // so neither value was taken on.
      expect(handle.offset).toBe(70)
    } finally {
      // Runs after a failed expectation too, so that the virtual clock doesn't leak into other
      // tests.
      time.restore()
    }
  })
})

test('a pager builds its first page, and says where it has settled', async () => {
  const handle = new ScrollHandle()
  const settled: number[] = []
  const screen = mount(
    <Pager
      testID="pager"
      handle={handle}
      initialPage={2}
      render={index => index < 5 && <Text>{index}</Text>}
      onSettled={page => settled.push(page)}
    />,
  )
  expect([screen.text, handle.page]).toEqual(['2', 2])
  await screen.scroll('pager', { page: 3 })
  await screen.scroll('pager', { page: 3 })
  handle.jumpTo({ page: 1 })
  // Neither the initial page 2 nor the repeated scroll to 3 is reported. The jump is told of
  // synchronously, hence no await before this.
  expect(settled).toEqual([3, 1])
  expect(handle.page).toBe(1)
})
