/*
 * Takes a random walk through a page and the phone behind it, and checks that both end up with the
 * same state. One gallery entry holds views of several kinds, whose controllers, handles and
 * counters live at module level, so the test can read and change them directly. For each seed a
 * test draws actions on the page and in the phone, among them closing the socket and loading the
 * page again. After each twenty steps it lets things come to rest, then compares what the DOM
 * shows with what the phone's tree and handles tell.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Seeded } from '#dev_server/library/seeded.ts'
import { FocusController } from '#toolkit/tree/focus.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Slider } from '#toolkit/views/slider.ts'
import { TextController, TextInput } from '#toolkit/views/text_input.tsx'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { GalleryVisit } from './gallery_visit.ts'

// Only what hangs is to be ended.
vi.setConfig({ testTimeout: 3_600_000 })

/** `COMINGS=1-20` takes these seeds instead, for a longer time. */
const isLong = process.env['COMINGS'] !== undefined
/**
 * A multiple of 20, as the comparison comes at the end of each twenty steps: 40 steps give two,
 * 600 give thirty.
 */
const steps = isLong ? 600 : 40
/**
 * Without the variable, '1' splits into a single number, so `last` is undefined and one seed is
 * taken. '1-20' gives 1 and 20, thus 20 - 1 + 1 = 20 seeds, both ends included.
 */
const [first, last] = (process.env['COMINGS'] ?? '1').split('-').map(Number) as [number, number?]
const seeds = Array.from({ length: (last ?? first) - first + 1 }, (_, index) => first + index)

const text = new TextController()
const focus = new FocusController()
const list = new ScrollHandle()
const pages = new ScrollHandle()
let taps = 0
const held = new Map<string, number>()
/**
 * Counts a press up and its end down. A sum above zero at rest is a press whose end was lost, one
 * below zero an end that came twice or without a start.
 */
const hold = (what: string, change: 1 | -1) => () => {
  held.set(what, (held.get(what) ?? 0) + change)
}
let setRows: (change: (rows: number[]) => number[]) => void

/**
 * Row heights depend on the row's number, not its place: row 7 is 30 + 2 * 10 = 50 high. They go
 * from 30 to 70, so moving a row also shifts the ones around it.
 */
function Everything() {
  const [rows, set] = useState(() => Array.from({ length: 200 }, (_, index) => index))
  const [value, setValue] = useState(0.5)
  const [count, setCount] = useState(0)
  const [tab, setTab] = useState(0)
  // Hands the setter out, so that an action can reorder rows from outside React. It is unset until
  // the first render.
  setRows = set
  const press = () => {
    taps++
    // Shows the shared counter instead of adding to its own state, so the button's text can be
    // compared with `taps`.
    setCount(taps)
  }
  return (
    <View style={{ flex: 1 }}>
      <TextInput testID="field" controller={text} focusController={focus} style={{ height: 40 }} />
      <Slider
        testID="slider"
        value={value}
        onSlidingStart={hold('slider', 1)}
        onValueChange={setValue}
        onSlidingComplete={hold('slider', -1)}
      />
      <Pressable
        testID="button"
        style={{ height: 40 }}
        onPress={press}
        onPressIn={hold('button', 1)}
        onPressOut={hold('button', -1)}
      >
        <Text>{count}</Text>
      </Pressable>
      <Text testID="value">{value.toFixed(3)}</Text>
      <TouchArea
        testID="area"
        style={{ height: 40 }}
        onTouchDown={hold('area', 1)}
        onTouchUp={hold('area', -1)}
        onTouchCancel={hold('area', -1)}
      />
      <Pager
        testID="pages"
        handle={pages}
        count={3}
        page={tab}
        onSettled={setTab}
        style={{ height: 100 }}
        render={page => <Text style={{ height: 100 }}>{page}</Text>}
      />
      <ScrollView testID="list" handle={list} style={{ height: 400, flex: 0 }}>
        <LazyList
          count={rows.length}
          render={index => (
            <View key={rows[index]} testID="row" style={{ height: 30 + (rows[index]! % 5) * 10 }}>
              <Text>{rows[index]}</Text>
            </View>
          )}
        />
      </ScrollView>
    </View>
  )
}

const visit = new GalleryVisit([{ name: 'everything', render: () => <Everything /> }])
const { open, id } = visit

/** What a person sees and what the phone has, for comparison. */
const onPage = () =>
  visit.page.evaluate(() => {
    const find = (name: string) => document.querySelector<HTMLElement>(`[data-testid=${name}]`)!
    const [scroller, pager] = [find('list'), find('pages')]
    return {
      text: (find('field') as HTMLInputElement).value,
      isTyping: document.activeElement === find('field'),
      taps: find('button').textContent,
      value: find('value').textContent,
      slider: Number(find('slider').querySelector('input')!.value).toFixed(3),
      rows: [...scroller.querySelectorAll('[data-testid=row]')].map(row => row.textContent),
      offset: scroller.scrollTop,
      page: pager.scrollLeft / pager.clientWidth,
    }
  })
/**
 * Must give the same keys in the same form as `onPage`, since the two are compared whole. The text
 * of `value` stands for the slider too, so the page's input has to agree with it to three
 * decimals.
 */
function inPhone() {
  const elements = [...visit.tree.root.descendants()]
  const found = (name: string) => elements.filter(({ props }) => props.testID === name)
  const value = found('value')[0]!.text
  return {
    text: text.text,
    isTyping: focus.hasFocus,
    taps: String(taps),
    value,
    slider: value,
    rows: found('row').map(row => row.text),
    offset: list.offset,
    page: pages.page,
  }
}

test.each(seeds)('phone and page come and go, and have the same in the end (%s)', async seed => {
  const chance = new Seeded(seed)
  let cut = () => {}
  // Set before the page is loaded again, because a route takes just those sockets that are opened
  // after it. Each new connection replaces `cut`, so it closes the latest one.
  await visit.context.routeWebSocket(/socket$/, socket => {
    socket.connectToServer()
    cut = () => void socket.close()
  })
  await visit.page.reload()
  await open('everything')
  taps = 0
  text.clear()
  held.clear()
  let typed = ''
  const { mouse, keyboard } = visit.page
  /** Also while what is on the page is being replaced. */
  const placeIn = async (name: string) => {
    let box = { x: 0, y: 0, width: 0, height: 0 }
    // An element that has been taken out of the page measures 0 by 0, so its box is asked for
    // again until it has a width.
    while (box.width === 0) box = await id(name).evaluate(dom => dom.getBoundingClientRect().toJSON())
    return { x: box.x + chance.below(box.width), y: box.y + chance.below(box.height) }
  }
  const untilHeard = () => expect.poll(() => text.text).toBe(typed)
  const actions = [
    async () => {
      // A replaced field loses the focus, and letters typed then would go nowhere while `typed`
      // still counted them.
      while (!(await onPage()).isTyping) await id('field').evaluate(field => field.focus())
      const letters = 'lumo'.slice(chance.below(4))
      await keyboard.type(letters)
      typed += letters
    },
    async () => {
      const place = await placeIn(chance.pick(['button', 'slider', 'area', 'pages', 'list']))
      await mouse.move(place.x, place.y)
      await mouse.down()
    },
    async () => mouse.move(chance.below(390), chance.below(844), { steps: 3 }),
    async () => mouse.up(),
    async () => {
      const { x, y } = await placeIn('list')
      await mouse.move(x, y)
      await mouse.wheel(0, chance.below(4000) - 1500)
    },
    async () => list.jumpTo(chance.below(5000)),
    async () => void pages.animateTo({ page: chance.below(3) }, { duration: 100 }),
    async () => {
      const [from, to] = [chance.below(150), chance.below(150)]
      // Takes a row out and puts it in elsewhere, so the number of rows stays at 200.
      setRows(rows => rows.toSpliced(from, 1).toSpliced(to, 0, rows[from]!))
    },
    async () => cut(),
    async () => {
      // Letters still on their way would be lost with the page, and the phone's text could then
      // never equal `typed`.
      await untilHeard()
      await visit.page.reload()
      await id('field').waitFor()
    },
    () => visit.page.waitForTimeout(chance.below(300)),
  ]
  for (let step = 0; step < steps; step++) {
    await chance.pick(actions)()
    // Goes on to the comparison at steps 19, 39 and so on.
    if (step % 20 < 19) continue
    // An action may have left the button down, which would keep a press counted and a drag going.
    await mouse.up()
    await untilHeard()
    await expect
      .poll(() => [list, pages].map(({ position }) => position?.isScrolling))
      .toEqual([false, false])
    const stillHeld = () => [...held].filter(([, count]) => count !== 0)
    // Both sides are read anew at each attempt, as the last changes may still be on their way to
    // the page.
    await vi.waitFor(async () => expect([await onPage(), stillHeld()]).toEqual([inPhone(), []]))
  }
})
