import { useState } from 'react'
import { expect, test } from 'vitest'
import { Pressable } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const motion = { duration: 300, from: { progress: 0 } }

/** A tap unfolds most of the rows that are seen, the next one folds them. */
function Rows() {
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

const visit = new GalleryVisit([{ name: 'rows', render: () => <Rows /> }])

test.each([0, 10])(
  'while rows of a long list unfold and fold, no more are built than those near the window, scrolled by %i before',
  async way => {
    await visit.open('rows')
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, way)
    await expect
      .poll(() => visit.page.evaluate(() => document.querySelector('.e-scroll')!.scrollTop))
      .toBe(way)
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
