import { beforeEach, expect, test } from 'vitest'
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

const list = new ScrollHandle()
const pages = new ScrollHandle()
const text = new TextController()
const focus = new FocusController()
let heard: string[] = []
const hear = (what: string) => () => {
  heard.push(what)
}

const visit = new GalleryVisit([
  {
    name: 'list',
    render: () => (
      <ScrollView handle={list}>
        <LazyList count={1000} rowExtent={50} render={row => <Text testID={`row_${row}`}>{row}</Text>} />
      </ScrollView>
    ),
  },
  {
    name: 'measured',
    render: () => (
      <ScrollView testID="scroller" handle={list}>
        <LazyList
          count={5000}
          render={row => (
            <View testID="row" style={{ height: row < 30 ? 40 : 80 }}>
              <Text>{row}</Text>
            </View>
          )}
        />
      </ScrollView>
    ),
  },
  {
    name: 'pages',
    render: () => (
      <Pager
        handle={pages}
        count={3}
        style={{ flex: 1 }}
        render={page => <Text testID={`page_${page}`}>{page}</Text>}
      />
    ),
  },
  {
    name: 'field',
    render: () => (
      <TextInput testID="field" controller={text} focusController={focus} style={{ height: 40 }} />
    ),
  },
  {
    name: 'buttons',
    render: () => (
      <ScrollView testID="scroller" handle={list}>
        {Array.from({ length: 50 }, (_, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they never change
          <Pressable key={row} testID={`button_${row}`} style={{ height: 60 }} onPress={hear('pressed')} />
        ))}
      </ScrollView>
    ),
  },
  {
    name: 'held',
    render: () => (
      <View>
        <Slider
          testID="slider"
          value={0.5}
          onSlidingStart={hear('held')}
          onSlidingComplete={hear('released')}
        />
        <Pressable
          testID="button"
          style={{ height: 60 }}
          onPress={() => {}}
          onPressIn={hear('held')}
          onPressOut={hear('released')}
        />
        <TouchArea
          testID="area"
          style={{ height: 60 }}
          onTouchDown={hear('held')}
          onTouchUp={hear('released')}
          onTouchCancel={hear('released')}
        />
      </View>
    ),
  },
])
const { open, id } = visit

beforeEach(() => {
  heard = []
  text.text = ''
})

test('a list that the phone has moved once goes on telling where it stands', async () => {
  await open('list')
  list.jumpTo(1000)
  await id('row_30').waitFor()
  await visit.page.reload()
  await id('row_22').waitFor()
  await visit.untilSeen()
  await visit.page.mouse.move(200, 400)
  await visit.page.mouse.wheel(0, 5000)
  await id('row_125').waitFor()
  await expect.poll(() => list.offset).toBe(6000)
})

test('a list whose rows are measured shows the same ones again', async () => {
  await open('measured')
  await visit.page.mouse.move(200, 400)
  await visit.page.mouse.wheel(0, 20_000)
  const offset = () => id('scroller').evaluate(scroller => scroller.scrollTop)
  await expect.poll(offset).toBeGreaterThan(0)
  await expect.poll(async () => !list.position?.isScrolling && list.offset === (await offset())).toBe(true)
  const seen = () =>
    visit.page.evaluate(() => {
      const rows = [...document.querySelectorAll('[data-testid=row]')]
      const row = rows.find(row => row.getBoundingClientRect().top >= 50)
      return [row?.textContent, row?.getBoundingClientRect().top]
    })
  const before = await seen()
  await visit.page.reload()
  await expect.poll(seen).toEqual(before)
})

/** The page comes back by itself when its connection is cut. */
async function reloadToBeCut(): Promise<() => void> {
  let cut = () => {}
  await visit.context.routeWebSocket(/socket$/, socket => {
    socket.connectToServer()
    cut = () => void socket.close()
  })
  await visit.page.reload()
  return () => cut()
}

test('a list stays where it is when the connection was away, whatever was pressed before', async () => {
  const cut = await reloadToBeCut()
  await open('buttons')
  await id('button_1').click()
  await visit.page.mouse.wheel(0, 1500)
  const offset = () => id('scroller').evaluate(scroller => scroller.scrollTop)
  await expect.poll(() => list.offset).toBe(1500)
  await id('button_1').evaluate(button => button.setAttribute('data-old', ''))
  cut()
  await expect.poll(() => visit.page.locator('[data-old]').count()).toBe(0)
  expect(await offset()).toBe(1500)
})

test('what is typed while the connection is away arrives, and one can type on', async () => {
  const cut = await reloadToBeCut()
  await open('field')
  await id('field').click()
  await visit.page.keyboard.type('one')
  await expect.poll(() => text.text).toBe('one')
  cut()
  await visit.page.keyboard.type(' two')
  await expect.poll(() => text.text).toBe('one two')
  await visit.page.keyboard.type(' three')
  await expect.poll(() => text.text).toBe('one two three')
})

test('a field that had the focus has it again, with what was selected', async () => {
  await open('field')
  await id('field').click()
  await visit.page.keyboard.type('one')
  await visit.page.keyboard.press('Shift+ArrowLeft')
  await expect.poll(() => text.selection).toEqual({ start: 2, end: 3 })
  await visit.page.reload()
  await id('field').waitFor()
  await visit.page.keyboard.type('ly')
  await expect.poll(() => text.text).toBe('only')
  expect(focus.hasFocus).toBe(true)
})

test.each(['slider', 'button', 'area'])('a finger on the %s is gone with the page', async name => {
  await open('held')
  const { x, y, height } = await visit.boxOf(name)
  const { mouse } = visit.page
  await mouse.move(x + 100, y + height / 2)
  await mouse.down()
  await mouse.move(x + (name === 'slider' ? 160 : 102), y + height / 2, { steps: 4 })
  await expect.poll(() => heard).toEqual(['held'])
  await visit.page.reload()
  await id(name).waitFor()
  await mouse.up()
  expect(heard).toEqual(['held', 'released'])
})

test('pages that a finger has held between two rest at one of them', async () => {
  await open('pages')
  const { mouse } = visit.page
  await mouse.move(300, 400)
  await mouse.down()
  await mouse.move(150, 400, { steps: 5 })
  await expect.poll(() => pages.position?.isScrolling).toBe(true)
  await visit.page.reload()
  await id('page_0').waitFor()
  await mouse.up()
  await expect.poll(async () => (await visit.boxOf('page_0')).x).toBe(0)
  expect(pages.position?.isScrolling).toBe(false)
})
