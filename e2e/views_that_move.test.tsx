/*
 * Shows small trees of views, one at a time, and checks that places, scroll offsets, focus and
 * values hold while something around them changes. The components run in the process of the test:
 * tests steer them through notifiers and a handle, and read what the components wrote into shared
 * lists and sets. The browser is asked for real boxes and offsets. Those lists and sets are never
 * emptied, so a second test that opens the same tree would also find the entries of the first.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { followFrameTimings } from '#toolkit/tree/frame_timings.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { Menu, showMenu } from '#toolkit/views/menu.tsx'
import { NavigatorView, Route } from '#toolkit/views/navigator.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollPlace } from '#toolkit/views/scroll_place.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { DraggableSheet } from '#toolkit/views/sheet.tsx'
import { Slider } from '#toolkit/views/slider.ts'
import { TextInput } from '#toolkit/views/text_input.tsx'
import { GalleryVisit } from './gallery_visit.ts'

/**
 * The keys keep each section the same one when the order changes. The text has to be exactly
 * `one`, so typing on does not set the order again.
 */
function Sections() {
  const [order, setOrder] = useState(['a', 'b', 'c'])
  return (
    <View>
      {order.map(name => (
        <View key={name}>
          <ScrollView horizontal testID={`row_${name}`}>
            <View style={{ width: 2000, height: 40 }} />
          </ScrollView>
          <TextInput
            testID={`field_${name}`}
            style={{ height: 40 }}
            onChangeText={text => text === 'one' && setOrder(['c', 'a', 'b'])}
          />
        </View>
      ))}
    </View>
  )
}

/**
 * The tap marks the tab at once, before the pager is there. If the pager settles elsewhere,
 * `onSettled` sets the tab back; otherwise it would stay 1, and another tap would change nothing.
 */
function Tabs() {
  const [tab, setTab] = useState(0)
  return (
    <View style={{ flex: 1 }}>
      <Pressable testID="second" style={{ height: 40 }} onPress={() => setTab(1)}>
        <Text testID="marked">{tab}</Text>
      </Pressable>
      <Pager
        testID="pages"
        count={2}
        page={tab}
        onSettled={setTab}
        style={{ height: 300 }}
        render={page => <Text style={{ flex: 1 }}>{page}</Text>}
      />
    </View>
  )
}

const isWide = new ValueNotifier(false)

/** In a wide window there is another button in the place of this one. */
function Sorting() {
  // The name is also the key, so a change of width removes the button and builds another, while a
  // menu opened from the first may still be there.
  const name = useValue(isWide) ? 'wide' : 'narrow'
  return <SortButton key={name} name={name} />
}

function SortButton({ name }: { name: string }) {
  const context = useViewContext()
  const entries = [{ value: 1, view: <Text>By name</Text> }]
  const open = () => void showMenu<number>(context, frame => <Menu frame={frame} entries={entries} />)
  return (
    <Pressable
      ref={context.ref}
      testID={name}
      style={{ alignSelf: 'flex-end', width: 100, height: 40 }}
      onPress={open}
    />
  )
}

const heights: number[] = []

const Rising = () => (
  <DraggableSheet first={1} least={1} most={1}>
    <Measured testID="risen" style={{ maxHeight: 96 }}>
      {({ height }) => {
        // Written down at each build and not just at the last, so that a build with too small a
        // height is found afterwards.
        heights.push(height)
        return <Text>{height}</Text>
      }}
    </Measured>
  </DraggableSheet>
)

const direction = new ValueNotifier<'ltr' | 'rtl'>('ltr')
const pages = new ScrollHandle()

const Turning = () => (
  <View style={{ direction: useValue(direction) }}>
    <Pager
      handle={pages}
      count={5}
      initialPage={2}
      style={{ height: 300 }}
      render={page => <Text testID={`page_${page}`}>{page}</Text>}
    />
  </View>
)

/** Each page leaves room for the next one. */
const Cards = () => (
  <Pager
    count={3}
    pageFraction={0.899}
    style={{ height: 300 }}
    render={page => (
      <Pressable testID={`card_${page}`} style={{ height: 300, marginEnd: 16 }} onPress={() => {}} />
    )}
  />
)

/** Its owner knows only some of the values. */
function Amount() {
  // Whatever the slider reports is rounded down to a whole amount and comes back as its value. At
  // 2 the value is 0.014; a report of 0.02 gives 2 again, since 0.02 / 0.007 is about 2.86. A step
  // of less than 0.007 from there would never lead on.
  const [amount, setAmount] = useState(2)
  return (
    <Slider
      value={amount * 0.007}
      onValueChange={value => setAmount(Math.floor(value / 0.007))}
      accessibilityValue={{ text: String(amount) }}
      style={{ height: 44 }}
    />
  )
}

/**
 * Equal places fall together here, so one that was wrong for a moment stays visible as a second
 * entry.
 */
const places = new Set<number>()

const Pulled = () => (
  <ScrollView testID="pulled">
    <View style={{ height: 800 }} />
    <ScrollPlace onPlace={({ before }) => places.add(Math.round(before))} />
    <View style={{ height: 400 }} />
  </ScrollView>
)

const placesInPage = new Set<number>()

/**
 * The square above is as high as the page is wide, so the right place is known only once the pager
 * has given the page its width.
 */
const Paged = () => (
  <Pager
    count={1}
    style={{ height: 300 }}
    render={() => (
      <ScrollView>
        <View style={{ aspectRatio: 1 }} />
        <ScrollPlace onPlace={({ before }) => placesInPage.add(Math.round(before))} />
      </ScrollView>
    )}
  />
)

/** It turns, until a page covers it. */
function Cover() {
  const context = useViewContext()
  const open = () =>
    void context.navigator?.push(new Route({ build: () => <Text testID="above">Above</Text> }))
  return (
    <Pressable
      ref={context.ref}
      testID="cover"
      loop={{ duration: 1000 }}
      style={{ height: 40 }}
      onPress={open}
    />
  )
}

/**
 * `turning` is opened by two tests, so the first of them has to leave the direction and the page
 * as it found them.
 */
const visit = new GalleryVisit([
  { name: 'amount', render: () => <Amount /> },
  { name: 'cards', render: () => <Cards /> },
  { name: 'cover', render: () => <NavigatorView home={<Cover />} /> },
  { name: 'paged', render: () => <Paged /> },
  { name: 'pulled', render: () => <Pulled /> },
  { name: 'rising', render: () => <Rising /> },
  { name: 'sorting', render: () => <NavigatorView home={<Sorting />} /> },
  { name: 'sections', render: () => <Sections /> },
  { name: 'tabs', render: () => <Tabs /> },
  { name: 'turning', render: () => <Turning /> },
])
const { open, id, textOf } = visit

test.each([true, false])(
  'what has another place scrolls on from where it stood, and is typed into further, also without `moveBefore` (%s)',
  async hasMoveBefore => {
    if (!hasMoveBefore) {
      // Such a script runs only in documents that are loaded afterwards, hence the reload. It
      // stays with the page for later loads too, so the case that has `moveBefore` comes first.
      await visit.page.addInitScript(() => Reflect.deleteProperty(Element.prototype, 'moveBefore'))
      await visit.page.reload()
    }
    await open('sections')
    await id('row_a').evaluate(row => row.scrollTo(300, 0))
    await id('field_a').click()
    await visit.page.keyboard.type('one')
    // Once c stands above a, the new order has reached the browser.
    await expect.poll(async () => (await visit.boxOf('row_c')).y < (await visit.boxOf('row_a')).y).toBe(true)
    // Nothing is clicked again, so these keys reach the field only if it kept its focus through
    // the move.
    await visit.page.keyboard.type(' two')
    expect(await id('field_a').inputValue()).toBe('one two')
    expect(await id('row_a').evaluate(row => row.scrollLeft)).toBe(300)
  },
)

/** A finger that comes down while the pages are still on their way, and takes them back. */
const takeBack = () =>
  visit.page.evaluate(
    () =>
      new Promise<void>(resolve => {
        // The whole gesture is made within the page, as calls from the test might come only after
        // the pages have arrived.
        const pages = document.querySelector('[data-testid=pages]')!
        const touch = (type: string, clientX: number, buttons = 1) => {
          const place = { pointerId: 7, clientX, clientY: 200, buttons, button: 0, bubbles: true }
          pages.dispatchEvent(new PointerEvent(type, place))
        }
        const take = () => {
          // At 20 the move to the second page has surely begun, but most of its 390 is still
          // ahead.
          if (pages.scrollLeft < 20) return requestAnimationFrame(take)
          touch('pointerdown', 100)
          // The finger goes from 100 to 380, that is 280 to the right, which pulls the first page
          // back into sight.
          for (let x = 110; x <= 380; x += 10) touch('pointermove', x)
          touch('pointerup', 380, 0)
          resolve()
        }
        take()
      }),
  )

test('a tab whose page is taken back on its way is marked no more, and opens again', async () => {
  await open('tabs')
  await id('pages').waitFor()
  const offset = () => id('pages').evaluate(pages => pages.scrollLeft)
  // The watching is asked for before the tap, so that the start of the move is not missed.
  await Promise.all([takeBack(), id('second').click()])
  await expect.poll(offset).toBe(0)
  // The tap had set this to 1, so 0 shows that the pager told its owner where it settled.
  await textOf('marked').toBe('0')
  await id('second').click()
  // One page is as wide as the window, so the second one begins at 390.
  await expect.poll(offset).toBe(390)
})

test('an open menu stays where it is when its button goes, as in a window that becomes wide', async () => {
  isWide.value = false
  await visit.open('sorting')
  await visit.id('narrow').click()
  const menu = visit.page.getByRole('menu')
  const left = () =>
    menu.evaluate(async menu => {
      // A menu that is still moving would give a place on its way, so its animations have to end
      // before it is measured.
      await Promise.all(document.getAnimations().map(({ finished }) => finished))
      return menu.getBoundingClientRect().left
    })
  const before = await left()
  // The button stands at the far end of the window. A menu at the left edge could not show whether
  // it had lost its place.
  expect(before).toBeGreaterThan(200)
  isWide.value = true
  await visit.id('wide').waitFor()
  await visit.page.setViewportSize({ width: 1000, height: 700 })
  // The width reaches the tree in this process later than the browser. Measured before that and
  // before one more frame, the menu would be unmoved in any case.
  await expect.poll(() => visit.tree.window.value?.width).toBe(1000)
  await visit.tree.nextFrame()
  expect(await left()).toBe(before)
  await visit.page.keyboard.press('Escape')
})

test('what a sheet holds is never built for a sheet without a height', async () => {
  await visit.open('rising')
  await visit.textOf('risen').toBe('96')
  // A single build before the sheet had its height would leave a smaller number, such as 0, in the
  // list.
  expect(Math.min(...heights)).toBe(96)
})

test('a pager stays at its page, and goes to others, when the language is written the other way', async () => {
  await visit.open('turning')
  const left = async (page: number) => Math.round((await visit.boxOf(`page_${page}`)).x)
  await expect.poll(() => left(2)).toBe(0)
  // Each entry has the direction, the page that must stay, and the page to go to: 2 stays and 0
  // follows, then 0 stays and 2 follows. So it ends at page 2 and `ltr`, as it began.
  for (const [way, page, next] of [
    ['rtl', 2, 0],
    ['ltr', 0, 2],
  ] as const) {
    direction.value = way
    // Before the browser has the new direction, the page would still be at 0 from the old one and
    // prove nothing.
    await expect.poll(() => visit.id(`page_${page}`).evaluate(it => getComputedStyle(it).direction)).toBe(way)
    await visit.tree.nextFrame()
    await expect.poll(() => left(page)).toBe(0)
    pages.jumpTo({ page: next })
    await expect.poll(() => left(next)).toBe(0)
  }
})

test('a view hears of its place only once all around it has its size', async () => {
  await open('paged')
  await visit.page.reload()
  await visit.untilSeen()
  // 390 is the width of the page and so the height of the square. A report from before the layout
  // was complete would be a further entry.
  expect([...placesInPage]).toEqual([390])
})

test('a pager stays at its page when the browser forgets it', async () => {
  await visit.open('turning')
  const left = async () => Math.round((await visit.boxOf('page_2')).x)
  await expect.poll(left).toBe(0)
  // Without content the scroller has nothing to scroll and loses its offset. Reading its box
  // forces a layout in between; otherwise the browser would take both changes of `display`
  // together and forget nothing.
  await visit.id('page_2').evaluate(page => {
    const scroller = page.closest('.e-scroll')!
    const content = scroller.firstElementChild as HTMLElement
    content.style.display = 'none'
    scroller.getBoundingClientRect()
    content.style.display = ''
  })
  await visit.tree.nextFrame()
  await expect.poll(left).toBe(0)
})

test('a focus leads back over several pages at once where the next one is seen beside each', async () => {
  await visit.open('cards')
  // In a window of 390 a page takes about 350.6, and its card 334.6 without the margin. The next
  // card begins at 350.6 and is cut off, so it is whole only after scrolling. One pixel is left
  // for rounding.
  const isWhole = async (page: number) => {
    const { x, width } = await visit.boxOf(`card_${page}`)
    return x >= -1 && x + width <= 391
  }
  await visit.id('card_0').focus()
  for (const page of [1, 2]) {
    // Tab can only reach a card that is built already.
    await visit.id(`card_${page}`).waitFor()
    await visit.page.keyboard.press('Tab')
    await expect.poll(() => isWhole(page)).toBe(true)
  }
  // Without a key, as by a screen reader.
  await visit.page.waitForTimeout(600)
  await visit.id('card_0').focus()
  await expect.poll(() => isWhole(0)).toBe(true)
})

test('a key moves a slider on from each value that its owner knows', async () => {
  await visit.open('amount')
  const slider = visit.page.getByRole('slider')
  for (const amount of ['3', '4', '5']) {
    // The owner starts at 2, so each press has to raise the amount by exactly one.
    await slider.press('ArrowRight')
    await expect.poll(() => slider.getAttribute('aria-valuetext')).toBe(amount)
  }
})

test('a view stays in its place while the scroller is pulled beyond its end', async () => {
  await open('pulled')
  await visit.swipe(200, 800, 0, -700, 500)
  await expect.poll(() => id('pulled').evaluate(it => getComputedStyle(it).scale)).toBe('none')
  await visit.tree.nextFrame()
  // The view of 800 above it gives the place. One measured while the scroller was scaled would
  // differ and stay in the set.
  expect([...places]).toEqual([800])
})

/** While three are made for this. */
const askedFrames = () =>
  visit.page.evaluate(async () => {
    // The original function is kept for two reasons: the three frames waited for here go through
    // it and are not counted, and it is put back at the end.
    const ask = window.requestAnimationFrame
    let asked = 0
    window.requestAnimationFrame = action => {
      asked++
      return ask(action)
    }
    for (let frame = 0; frame < 3; frame++) await new Promise(resolve => ask(resolve))
    window.requestAnimationFrame = ask
    return asked
  })

test('frames are made for what moves, but not beneath another page', async () => {
  const stop = followFrameTimings(visit.tree, () => {})
  await open('cover')
  await expect.poll(askedFrames).toBeGreaterThan(0)
  await id('cover').click()
  await id('above').waitFor()
  // Polled, since the new page may still be moving in and need frames for that.
  await expect.poll(askedFrames).toBe(0)
  stop()
})
