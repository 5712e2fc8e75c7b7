/*
 * Tries out scrolling on seven gallery pages: long lazy lists and grids, pinned headers, pagers,
 * nested scrollers, and rows whose height is learnt late. Where code must read or move a scroller,
 * the page makes one ScrollHandle, keeps it in state and passes it both to the scroller and to
 * whatever follows it. Lazy lists call `render` with an index, and either a `count` or a result of
 * false ends them. Much rests on numbers that must agree, such as a row's real height and the
 * extent its list is told.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useListenable } from '../../tree/follow.ts'
import { useViewContext } from '../../tree/view_context.ts'
import { Image, Pressable, Text, View } from '../../views/basic.ts'
import { LazyGrid, LazyList, useStaysBuilt } from '../../views/lazy_list.tsx'
import { Measured } from '../../views/measured.tsx'
import { Pager } from '../../views/pager.tsx'
import { PinnedHeader } from '../../views/pinned_header.ts'
import { PullToRefresh } from '../../views/pull_to_refresh.tsx'
import { ScrollBar } from '../../views/scroll_bar.tsx'
import { ScrollHandle } from '../../views/scroll_handle.ts'
import { ScrollPlace } from '../../views/scroll_place.tsx'
import { ScrollView } from '../../views/scroll_view.tsx'
import type { GalleryPage } from '../gallery.tsx'

/**
 * Steps round the colour circle by 47 degrees, so neighbours differ clearly: 0, 47, 94, and at
 * index 8 376 - 360 = 16. As 47 and 360 share no factor, a colour returns only after 360 indexes.
 */
const hue = (index: number) => `hsl(${(index * 47) % 360} 45% 55%)`

/**
 * The height of 64 is also given as `rowExtent` by the lists that show this row, so the two must
 * change together.
 */
function Row({ index }: { index: number }) {
  const [taps, setTaps] = useState(0)
  // The count of taps lives in the row itself and would be lost if the lazy list took the row
  // down. A tapped row therefore asks to stay built; one without taps has nothing to lose and may
  // go.
  useStaysBuilt(taps > 0)
  return (
    <Pressable
      testID={`row_${index}`}
      style={{ flexDirection: 'row', alignItems: 'center', height: 64, paddingHorizontal: 16, gap: 12 }}
      pressedStyle={{ backgroundColor: '#8883' }}
      onPress={() => setTaps(taps + 1)}
    >
      <View style={{ width: 44, height: 44, borderRadius: 6, backgroundColor: hue(index) }} />
      <View style={{ flex: 1 }}>
        <Text>Title {index}</Text>
        <Text style={{ fontSize: 13, opacity: 0.6 }}>{taps > 0 ? `Tapped ${taps} times` : 'An artist'}</Text>
      </View>
    </Pressable>
  )
}

/**
 * The label is there only during a drag and stands before the bar in the row. The start padding of
 * 12 makes the thumb's own view wider than the bar of 6 that is seen.
 */
function Thumb({ isDragged, label }: { isDragged: boolean; label: string }) {
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center' }}>
      {isDragged && (
        <View
          testID="thumb_label"
          style={{ padding: 12, borderRadius: 8, marginEnd: 23, backgroundColor: '#3451d1' }}
        >
          <Text style={{ color: '#fff' }}>{label}</Text>
        </View>
      )}
      <View testID="thumb" style={{ paddingStart: 12 }}>
        <View
          style={{
            width: 6,
            height: 60,
            borderRadius: 3,
            backgroundColor: isDragged ? '#3451d1' : '#8888',
          }}
        />
      </View>
    </View>
  )
}

/** A library as large as they come: its scroll bar names the row in the middle. */
function LongList() {
  // The scroll bar and the scroller must hold the same handle, and the function given to useState
  // keeps it the same on every render.
  const [handle] = useState(() => new ScrollHandle())
  // Set by the row whose ScrollPlace meets the probe at the middle, half across and half down, and
  // read by the thumb as its label. So the label names the middle row, not the first in sight.
  // With 25,000 rows of 64, the list is 1,600,000 high.
  const [current, setCurrent] = useState(0)
  return (
    <ScrollBar
      handle={handle}
      renderThumb={isDragged => <Thumb isDragged={isDragged} label={`Title ${current}`} />}
    >
      <ScrollView testID="list" handle={handle}>
        <LazyList
          count={25_000}
          rowExtent={64}
          render={index => (
            <ScrollPlace probe={{ x: 0.5, y: 0.5 }} onProbe={() => setCurrent(index)}>
              <Row index={index} />
            </ScrollPlace>
          )}
        />
      </ScrollView>
    </ScrollBar>
  )
}

function Heading({ children }: { children: ReactNode }) {
  return (
    <View style={{ padding: 16 }}>
      <Text style={{ fontSize: 20, fontWeight: 700 }}>{children}</Text>
    </View>
  )
}

/** Everything that a page may have in its one scroller. */
function Pieces() {
  // Its ref is on the heading of the grid, while the button that calls bringIntoView stands below
  // the grid. The call therefore scrolls to the heading and not to the button.
  const context = useViewContext()
  const [handle] = useState(() => new ScrollHandle())
  const [refreshes, setRefreshes] = useState(0)
  // Set by the second pinned header. Once collapsed, the filters stop wrapping, so they fit in one
  // line within the collapsed height of 48 instead of keeping several lines.
  const [isCollapsed, setCollapsed] = useState(false)
  // Renders the page again when the handle reports a change; without it the offset in the bar
  // would stand still while the page scrolls.
  useListenable(handle)
  // Waits 400 ms in place of real loading. PullToRefresh is given the promise, and the count goes
  // up only after the wait.
  const refresh = async () => {
    await new Promise(resolve => setTimeout(resolve, 400))
    setRefreshes(refreshes + 1)
  }
  // The list of notes has no `count`: its render gives false from index 300 on, which ends it. The
  // texts differ in length on purpose, as `(index * 7) % 13` repeats the words 0 times for note 0,
  // 7 times for note 1 and once for note 2, so no single row height could be given.
  return (
    <PullToRefresh onRefresh={refresh} color="#3451d1" backgroundColor="#fff">
      <ScrollView testID="pieces" handle={handle} alwaysScrolls>
        <View style={{ paddingHorizontal: 8 }}>
          <PinnedHeader testID="bar">
            <View
              style={{
                padding: 12,
                flexDirection: 'row',
                justifyContent: 'space-between',
                backgroundColor: '#cfd8ff',
              }}
            >
              <Text testID="state">
                {refreshes} refreshes, at {Math.round(handle.offset ?? 0)}
              </Text>
              <Pressable testID="to_top" onPress={() => void handle.animateTo(0, { duration: 300 })}>
                <Text>To the top</Text>
              </Pressable>
            </View>
          </PinnedHeader>
        </View>
        <PinnedHeader collapsedHeight={48} onCollapse={setCollapsed}>
          <View
            testID="filters"
            style={{
              flexDirection: 'row',
              flexWrap: isCollapsed ? 'nowrap' : 'wrap',
              gap: 8,
              padding: 8,
              backgroundColor: '#e8ebff',
            }}
          >
            {['Jazz', 'Blues', 'Folk', 'Opera', 'Chamber music', 'Electronic', 'Ambient', 'Soul'].map(
              name => (
                <View key={name} style={{ padding: 6, borderRadius: 16, backgroundColor: '#fff' }}>
                  <Text>{name}</Text>
                </View>
              ),
            )}
          </View>
        </PinnedHeader>
        <Heading>Sideways</Heading>
        <ScrollView testID="covers" horizontal>
          <LazyList
            gap={12}
            count={60}
            style={{ paddingHorizontal: 16 }}
            render={index => (
              <Pressable
                testID={`cover_${index}`}
                accessibilityLabel={`Cover ${index}`}
                onPress={() => {}}
                style={{ width: 120, height: 120, borderRadius: 8, backgroundColor: hue(index) }}
              />
            )}
          />
        </ScrollView>
        <Heading>Rows of any height, beside something else</Heading>
        <View style={{ flexDirection: 'row', gap: 8, paddingHorizontal: 16 }}>
          <View style={{ flex: 1 }}>
            <LazyList
              gap={8}
              render={index =>
                index < 300 && (
                  <View
                    testID={`note_${index}`}
                    style={{ padding: 12, borderRadius: 8, backgroundColor: '#8882' }}
                  >
                    <Text>
                      {index}
                      {' and some words'.repeat((index * 7) % 13)}
                    </Text>
                  </View>
                )
              }
            />
          </View>
          <View style={{ width: 80, height: 300, borderRadius: 8, backgroundColor: '#8884' }} />
        </View>
        <View ref={context.ref} testID="grid_heading">
          <Heading>A grid</Heading>
        </View>
        <LazyGrid
          columns={3}
          ratio={1}
          gap={8}
          columnGap={8}
          count={500}
          render={index => (
            <View testID={`cell_${index}`} style={{ borderRadius: 8, backgroundColor: hue(index) }} />
          )}
        />
        <Pressable
          testID="to_grid"
          style={{ padding: 16 }}
          onPress={() => void context.bringIntoView({ at: 0, duration: 200 })}
        >
          <Text>To the heading of the grid</Text>
        </Pressable>
      </ScrollView>
    </PullToRefresh>
  )
}

/**
 * The pager has no `count` either; render gives false from 12 on, so the pages are 0 to 11. The
 * button for the last page names 11 and has to follow if that limit changes. The page number is
 * shown with two decimals, so a place between two pages can be read.
 */
function Pagers() {
  const [handle] = useState(() => new ScrollHandle())
  // Every settling is appended to the newest list through the updater function, so two that come
  // before a render are both kept, in order.
  const [settled, setSettled] = useState<number[]>([])
  useListenable(handle)
  return (
    <View style={{ gap: 12 }}>
      <Pager
        testID="pager"
        handle={handle}
        initialPage={2}
        style={{ height: 300 }}
        pageFraction={0.9}
        render={index =>
          index < 12 && (
            <View
              testID={`page_${index}`}
              style={{
                marginHorizontal: 8,
                borderRadius: 16,
                backgroundColor: hue(index),
                alignItems: 'center',
                justifyContent: 'center',
              }}
            >
              <Text style={{ fontSize: 40, color: '#fff' }}>{index}</Text>
            </View>
          )
        }
        onSettled={page => setSettled(pages => [...pages, page])}
      />
      <Text testID="page">Page {handle.page?.toFixed(2)}</Text>
      <Text testID="settled">Settled on {settled.join(', ')}</Text>
      <Pressable testID="first_page" onPress={() => void handle.animateTo({ page: 0 }, { duration: 200 })}>
        <Text>To the first page</Text>
      </Pressable>
      <Pressable testID="last_page" onPress={() => handle.jumpTo({ page: 11 })}>
        <Text>At once to the last page</Text>
      </Pressable>
    </View>
  )
}

/**
 * A page that stood at 1,200 before. Its rows come late, and become lower once more is known of them; another scroller
 * follows it at half its speed.
 */
function Restored() {
  const [handle] = useState(() => new ScrollHandle())
  // Never scrolled by hand, as its scroller is disabled. It follows the first handle with a factor
  // of 0.5, so 1,200 there stands for 600 here.
  const [follower] = useState(() => new ScrollHandle())
  const [rows, setRows] = useState({ count: 3, height: 100 })
  useListenable(handle)
  useListenable(follower)
  // Runs after the first render, when the list has just 3 rows of 100. Those 300 can't reach
  // 1,200, so the place can be taken up only once more rows are there.
  useEffect(() => handle.position?.restore(1200), [handle])
  // The first press gives 30 rows of 136, thus 4,080; later ones give 30 rows of 100, thus 3,000.
  // The rows above the restored place so change their height, and neither height is the 180 that
  // the list is told to expect.
  const load = () => setRows({ count: 30, height: rows.count === 3 ? 136 : 100 })
  const background = { backgroundImage: 'linear-gradient(#fff, #3451d1)' }
  return (
    <View style={{ flex: 1 }}>
      <Pressable testID="load" style={{ padding: 12 }} onPress={load}>
        <Text testID="offsets">
          At {handle.offset}, and {follower.offset}
        </Text>
      </Pressable>
      <View style={{ flex: 1, flexDirection: 'row' }}>
        <ScrollView testID="late" handle={handle} alwaysScrolls>
          <LazyList
            count={rows.count}
            estimatedRowExtent={180}
            render={() => <View testID="row" style={{ height: rows.height, ...background }} />}
          />
        </ScrollView>
        <ScrollView handle={follower} scrollEnabled={false} follows={{ handle, factor: 0.5 }}>
          <View style={{ height: 3000, ...background }} />
        </ScrollView>
      </View>
    </View>
  )
}

/** A row of which nothing is known at first but the room below it. */
function LateRow() {
  const [isThere, setIsThere] = useState(false)
  // The row fills in 100 ms after it is mounted. Clearing the timer matters in a lazy list, where
  // a row can be taken down before that and must not set state afterwards.
  useEffect(() => {
    const timer = setTimeout(() => setIsThere(true), 100)
    return () => clearTimeout(timer)
  }, [])
  // At first just the padding of 24 counts; with the 88 of the contents it makes 112, the
  // `estimatedRowExtent` of LateRows. The estimate is thus right for a filled row and far too
  // large for a new one.
  return (
    <View style={{ paddingBottom: 24 }}>
      {isThere && <View testID="row" style={{ height: 88, backgroundColor: '#8883' }} />}
    </View>
  )
}

const LateRows = () => (
  <ScrollView testID="late_rows" style={{ flex: 1 }}>
    <LazyList count={300} estimatedRowExtent={112} render={index => <LateRow key={index} />} />
  </ScrollView>
)

/** Lists side by side under one header, which scrolls away before they do. */
function Tabs() {
  // Written from two sides: by a press on a name and by the pager when it settles. The bold name
  // and the pager's page both read it, so they agree after a swipe as well as after a press.
  const [page, setPage] = useState(0)
  // A name's position is the number of its page, and the length of the list is the pager's count,
  // so a new name brings its own page.
  const names = ['Albums', 'Tracks', 'Composers']
  // The pager gets the measured height less the 48 of the pinned names, so both fill the view once
  // the header of 200 has gone: of 800, the pager takes 752. Rows are numbered from 0, 1000 and
  // 2000; with 300 rows a list, no test id comes twice.
  return (
    <Measured style={{ flex: 1, minHeight: 0 }}>
      {({ height }) => (
        <ScrollView testID="page" goesFirst>
          <View testID="header" style={{ height: 200, backgroundImage: 'linear-gradient(#cfd8ff, #fff)' }} />
          <PinnedHeader>
            <View style={{ flexDirection: 'row', height: 48, backgroundColor: '#fff' }}>
              {names.map((name, index) => (
                <Pressable
                  key={name}
                  testID={name}
                  style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}
                  onPress={() => setPage(index)}
                >
                  <Text style={{ fontWeight: index === page ? 700 : 400 }}>{name}</Text>
                </Pressable>
              ))}
            </View>
          </PinnedHeader>
          <Pager
            count={names.length}
            page={page}
            onSettled={setPage}
            style={{ height: height - 48 }}
            render={index => (
              <ScrollView testID={`list_${index}`}>
                <LazyList count={300} rowExtent={64} render={row => <Row index={index * 1000 + row} />} />
              </ScrollView>
            )}
          />
        </ScrollView>
      )}
    </Measured>
  )
}

/** Hundreds of covers pass by in a fling. */
const Covers = () => (
  <ScrollView testID="covers">
    <LazyGrid
      columns={3}
      ratio={1}
      gap={8}
      columnGap={8}
      count={9000}
      style={{ paddingHorizontal: 8 }}
      render={index => (
        <Image
          testID={`cover_${index}`}
          source={`covers/${index}`}
          style={{ borderRadius: 6, backgroundColor: '#8883' }}
        />
      )}
    />
  </ScrollView>
)

/**
 * Elements are made inside `render`, so a page that isn't asked for builds none of its rows or
 * handles.
 */
export const scrollingPages: GalleryPage[] = [
  { name: 'long_list', render: () => <LongList /> },
  { name: 'scroll_pieces', render: () => <Pieces /> },
  { name: 'tabs', render: () => <Tabs /> },
  { name: 'covers', render: () => <Covers /> },
  { name: 'late_rows', render: () => <LateRows /> },
  { name: 'restored', render: () => <Restored /> },
  { name: 'pager', render: () => <Pagers /> },
]
