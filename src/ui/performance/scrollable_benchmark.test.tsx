/*
 * Checks that a list scrolls itself and is measured only when a control above it carries its
 * identifier. Such a list is first shown with no control and with other names, then with its own
 * name given twice. The virtual clock steps through each run, frame timings are handed in by hand,
 * and the results are read from the ephemeral store, where the benchmark leaves them.
 */
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import {
  BenchmarkableWidgetStatusNotification,
  InheritedBenchmarkableWidgetControl,
  ScrollableBenchmark,
  ScrollBenchmarkRuns,
} from './scrollable_benchmark.tsx'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
  CommonEphemeralStore.initialize()
})
afterEach(() => time.restore())

test('a list is measured while what stands above names it, and at no other time', async () => {
  // Shared by the benchmark and the scroll view, so that one can move the other.
  const controller = new ScrollHandle()
  const ends: string[] = []
  const around = (children: ReactNode) => (
    <NotificationListener
      of={BenchmarkableWidgetStatusNotification}
      onNotification={({ state }) => void ends.push(state)}
    >
      {children}
    </NotificationListener>
  )
  // A hundred rows of 50 make 5,000 pixels, which leaves room to scroll 4,000 on from 156 if the
  // viewport is at most 844 high.
  const list = (
    <ScrollableBenchmark controller={controller} benchmarkIdentifier="list">
      <ScrollView testID="list" handle={controller}>
        <LazyList count={100} rowExtent={50} render={index => <Text>{index}</Text>} />
      </ScrollView>
    </ScrollableBenchmark>
  )
  const results = () =>
    ['Scrollable', 'Aggregated'].map(kind => CommonEphemeralStore.instance!.value(`${kind}_Benchmark_Result`))
  const screen = mount(around(list))
  for (const benchmarkIdentifier of ['another', 'one more']) {
    const control = { benchmarkIdentifier }
    screen.show(
      around(
        <InheritedBenchmarkableWidgetControl control={control}>{list}</InheritedBenchmarkableWidgetControl>,
      ),
    )
    // Longer than two whole runs, so a benchmark started by mistake would have shown itself.
    await time.advance(10_000)
  }
  expect([ends, results()]).toEqual([[], [undefined, undefined]])

  // Names nothing yet, so the list can be scrolled before any run. The identifiers then come to
  // the same tree, and the list keeps its place.
  screen.show(around(<ScrollBenchmarkRuns benchmarkIdentifiers={[]}>{list}</ScrollBenchmarkRuns>))
  // An odd starting place shows that a run goes from where the list stands and returns there, not
  // to the top.
  await screen.scroll('list', 156)
  screen.show(
    around(<ScrollBenchmarkRuns benchmarkIdentifiers={['list', 'list']}>{list}</ScrollBenchmarkRuns>),
  )
  // 4,000 pixels there and back, at 2,000 a second.
  for (const run of [1, 2]) {
    const begin = time.now()
    // Each way takes 2 seconds. The offset is read after 1, 2.5 and 4 seconds, and here it changes
    // only at the end of a way.
    await time.advance(1000)
    expect(controller.offset).toBe(156)
    await time.advance(1500)
    expect(controller.offset).toBe(4156)
    await time.advance(1500)
    // The end is announced as soon as the list is back, before the frame timings have come.
    expect([ends.length, controller.offset]).toEqual([run, 156])
    // The first and last lie 5 ms outside the run and must not count; those exactly at its begin
    // and end do, which leaves three.
    const frames = [-5, 0, 2000, 4000, 4005].map(at => ({
      start: begin + at,
      build: 2,
      raster: 3,
      total: 5,
      displayWait: 0,
    }))
    await screen.fire(screen.tree.root, 'onFrameTimings', { frames, refreshRate: 60, pictureCache: 0 })
    // Timings come after the frames they tell of, so the result is ready only after a wait, and
    // the next run begins after it.
    await time.advance(1500)
    expect(results()[0]).toMatchObject({ duration: 4000, frameCount: 3 })
  }
  // The sum of both runs: 2 × 4000 ms and 2 × 3 frames.
  expect(results()[1]).toMatchObject({ duration: 8000, frameCount: 6 })
  // Time enough for a third run, which must not come once both names are used up.
  await time.advance(10_000)
  expect(ends).toEqual(['inactive', 'inactive'])
})
