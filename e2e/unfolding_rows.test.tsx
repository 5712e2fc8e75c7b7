/*
 * Checks in a browser that a long lazy list copes with rows whose height changes after they were
 * built. The components run in the process of the test, so a test can set `come` directly, while
 * the browser is asked for what really stands in the document. One test counts rows while many of
 * them move, the other compares the length of the scroller with the sum of its rows.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { GalleryVisit } from './gallery_visit.ts'

/**
 * The rows get their `Resizing` with the first tap, when the progress is 1 already; `from` lets
 * them start at 0.
 */
const motion = { duration: 300, from: { progress: 0 } }

/** A tap unfolds most of the rows that are seen, the next one folds them. */
function Rows() {
  // All rows share this count: odd means unfolded, even folded. Row 0 is never wrapped, so it can
  // be tapped again while the others move.
  const [taps, setTaps] = useState(0)
  const row = <Pressable testID="row" style={{ height: 80 }} onPress={() => setTaps(taps + 1)} />
  return (
    <ScrollView style={{ flex: 1 }}>
      <LazyList
        count={3000}
        estimatedRowExtent={80}
        render={index =>
          taps > 0 && index > 0 && index < 40 ? (
            <Resizing key={index} unfolds="height" motion={motion} style={{ progress: taps % 2 }}>
              {row}
            </Resizing>
          ) : (
            row
          )
        }
      />
    </ScrollView>
  )
}

/** So many rows have their content, from the first one on. */
const come = new ValueNotifier(0)

function ComingRows() {
  const known = useValue(come)
  return (
    <ScrollView testID="coming_rows" style={{ flex: 1 }}>
      <LazyList count={300} render={index => <View style={{ height: index < known ? 112 : 24 }} />} />
    </ScrollView>
  )
}

const visit = new GalleryVisit([
  { name: 'rows', render: () => <Rows /> },
  { name: 'coming_rows', render: () => <ComingRows /> },
])

// Rows are 80 high, so the first one is still in sight after 10 and can take both taps.
test.each([0, 10])(
  'while rows of a long list unfold and fold, no more are built than those near the window, scrolled by %i before',
  async way => {
    await visit.open('rows')
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, way)
    await expect
      .poll(() => visit.page.evaluate(() => document.querySelector('.e-scroll')!.scrollTop))
      .toBe(way)
    // Not awaited yet: the page counts in each frame for 1500 ms, while the taps below come 600 ms
    // apart.
    const most = visit.page.evaluate(
      () =>
        new Promise<number>(resolve => {
          const end = performance.now() + 1500
          let rows = 0
          const look = () => {
            rows = Math.max(rows, document.querySelectorAll('.e-lazy_row').length)
            if (performance.now() > end) resolve(rows)
            else requestAnimationFrame(look)
          }
          look()
        }),
    )
    await visit.id('row').first().click()
    await visit.page.waitForTimeout(600)
    await visit.id('row').first().click()
    expect(await most).toBeLessThan(100)
  },
)

test('a list is as long as its rows, also when half of those that are there come before the others', async () => {
  come.value = 0
  await visit.open('coming_rows')
  const list = visit.id('coming_rows')
  // At 24 each, 21 rows lie wholly above the window now (504), so the first 28 to grow are partly
  // above it and partly within.
  await list.evaluate(list => list.scrollBy(0, 517))
  // In the end 300 rows of 112 make 33600. The bound is 32480, so at most twelve rows may still
  // count with 24, as each of them lacks 88.
  for (const count of [28, 36, 300]) {
    await visit.page.waitForTimeout(200)
    come.value = count
  }
  // But for a few above the window, which went before they had their content.
  await expect.poll(() => list.evaluate(({ scrollHeight }) => scrollHeight)).toBeGreaterThan(290 * 112)
})
