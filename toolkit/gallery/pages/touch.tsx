/*
 * Shows gallery pages on which presses, drags, reordering, swipes, text fields and value controls
 * can be tried out. Five of the six pages keep a list of heard words: handlers append to it, and a
 * line at the top prints its end. Where a page has values of its own, they go round in a circle:
 * state is passed to the views as props, and the views' callbacks put the changed values back into
 * state. The table at the end names the pages and makes an element of one when its `render` is
 * called.
 */
import { type ReactNode, useRef, useState } from 'react'
import { dropFocus, FocusController } from '../../tree/focus.ts'
import { useViewContext } from '../../tree/view_context.ts'
import { Pressable, Text, View } from '../../views/basic.ts'
import { LazyList } from '../../views/lazy_list.tsx'
import { ReorderArea, ReorderHandle, ReorderItem } from '../../views/reorder.tsx'
import { ScrollView } from '../../views/scroll_view.tsx'
import { Slider } from '../../views/slider.ts'
import { SwipeRow } from '../../views/swipe_row.tsx'
import { TextController, TextInput } from '../../views/text_input.tsx'
import { Switch, Toggle } from '../../views/toggle.tsx'
import { Movable, TouchArea, type TouchPlace, TouchTarget, TouchWatch } from '../../views/touch_area.ts'
import type { GalleryPage } from '../gallery.tsx'

/**
 * The greys have four hex digits, the last of which is opacity, so whatever lies below a card
 * shines through and a card within a card looks stronger than one alone.
 */
const colors = { card: '#8882', strong: '#3451d1', stronger: '#2a41a8', light: '#aab8ff' }
const card = { padding: 16, borderRadius: 12, backgroundColor: colors.card } as const
/**
 * `as const` keeps the curve a tuple of four numbers instead of a plain `number[]`. The row and
 * the button inside it share these motions, so a change here shows on both.
 */
const motions = {
  press: { duration: 150 },
  release: { duration: 150, curve: [0, 0, 0.5, 2] },
  hover: { duration: 300 },
} as const

/**
 * `flex: 1` hands the height of the page down, which children with `flex: 1` of their own need in
 * order to fill what is left.
 */
function Page({ children }: { children: ReactNode }) {
  return <View style={{ padding: 16, gap: 12, flex: 1 }}>{children}</View>
}

/** Says what was heard last, so that a person and a test can read it. */
function useHeard(): [view: ReactNode, hear: (what: string) => void] {
  // Holds all words since the page was mounted, though the line shows no more than the last four:
  // after link, small, row, button and once it reads "small, row, button, once".
  const [heard, setHeard] = useState<string[]>([])
  const view = <Text testID="heard">{heard.slice(-4).join(', ') || 'nothing yet'}</Text>
  // Appends by an updater function, so that several words heard before the next render are all
  // kept. With `[...heard, what]` the later ones would overwrite the earlier.
  return [view, what => setHeard(before => [...before, what])]
}

/**
 * Pressables lie within one another here, and each handler says a word of its own, so the heard
 * line tells which of them took the press: "row" or "button", "outer" or "disabled".
 */
function Presses() {
  const [heard, hear] = useHeard()
  return (
    <Page>
      {heard}
      <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
        <Text>
          Text with{' '}
          <Text style={{ color: colors.strong }} onPress={() => hear('link')}>
            a link
          </Text>{' '}
          in it
        </Text>
        <TouchTarget testID="target">
          <Pressable accessibilityLabel="Small" style={{ padding: 4 }} onPress={() => hear('small')}>
            <Text style={{ fontSize: 12 }}>×</Text>
          </Pressable>
        </TouchTarget>
      </View>
      <Pressable
        testID="row"
        style={[card, { flexDirection: 'row', alignItems: 'center', gap: 12 }]}
        hoveredStyle={{ backgroundColor: '#8884' }}
        pressedStyle={{ backgroundColor: colors.light }}
        lookMotions={motions}
        onPress={() => hear('row')}
        onLongPress={() => hear('row held')}
      >
        <Text style={{ flex: 1 }} pressedStyle={{ color: colors.strong }}>
          A row that listens to taps and long presses
        </Text>
        <Pressable
          testID="inner"
          style={{ padding: 10, borderRadius: 20, backgroundColor: colors.strong }}
          pressedStyle={{ backgroundColor: colors.stronger }}
          lookScale={{ pressed: 0.8, hovered: 1.2, growth: 16 }}
          lookMotions={motions}
          hitSlop={8}
          onPress={() => hear('button')}
        >
          <Text style={{ color: '#fff' }}>Button</Text>
        </Pressable>
      </Pressable>
      <Pressable
        testID="handle"
        style={card}
        pressedStyle={{ backgroundColor: colors.light }}
        pressLook={{ after: 100, until: 'moved' }}
        onPress={() => hear('once')}
        onDoublePress={() => hear('twice')}
        onLongPress={() => hear('held')}
      >
        <Text>Once, twice or held</Text>
      </Pressable>
      <Pressable testID="outer" style={card} onPress={() => hear('outer')}>
        <Pressable
          disabled
          testID="disabled"
          style={[card, { opacity: 0.5 }]}
          onPress={() => hear('disabled')}
        >
          <Text>Disabled, in a card that can be pressed</Text>
        </Pressable>
      </Pressable>
    </Page>
  )
}

/**
 * The word at the end of a drag hangs on sideways speed alone. `Math.abs` makes -150 and 150 both
 * "flung", while exactly 100, or a quick drag straight down, is "laid down".
 */
function Drags() {
  const [heard, hear] = useHeard()
  // The middle of the small square, not its corner: padding of 10 and half of its 20 pixels make
  // the 20 that `left` and `top` subtract, so 60 puts the area at 40.
  const [handle, setHandle] = useState({ x: 60, y: 60 })
  // Goes to `Movable` as its place and comes back through `onMoved`. Nothing is clamped on this
  // side, unlike the handle above.
  const [place, setPlace] = useState({ x: 230, y: 90 })
  // Clamps the middle of the square to the given width and height, so x = -15 becomes 0 and x =
  // 400 in a width of 300 becomes 300. Half of the square may still stick out at an edge.
  const follow = ({ x, y, width, height }: TouchPlace) =>
    setHandle({ x: Math.min(width, Math.max(0, x)), y: Math.min(height, Math.max(0, y)) })
  return (
    <Page>
      {heard}
      <TouchWatch onRelease={() => hear('released')} />
      <View
        testID="frame"
        isTouchFrame
        style={{ height: 220, borderRadius: 12, backgroundColor: colors.card }}
      >
        <TouchArea
          testID="locus"
          dragAxis="both"
          style={{
            position: 'absolute',
            left: handle.x - 20,
            top: handle.y - 20,
            padding: 10,
          }}
          onDrag={follow}
          onDragEnd={({ vx }) => hear(Math.abs(vx) > 100 ? 'flung' : 'laid down')}
        >
          <View style={{ width: 20, height: 20, borderRadius: 6, backgroundColor: colors.strong }} />
        </TouchArea>
      </View>
      <Text testID="handle_place">{`${Math.round(handle.x)}, ${Math.round(handle.y)}`}</Text>
      <View style={{ flex: 1, borderRadius: 12, backgroundColor: colors.card }}>
        <Movable
          testID="movable"
          place={place}
          margins={{ top: 8, right: 8, bottom: 8, left: 8 }}
          onMoved={setPlace}
        >
          <Pressable
            style={{ width: 56, height: 56, borderRadius: 28, backgroundColor: colors.strong }}
            pressedStyle={{ backgroundColor: colors.stronger }}
            accessibilityLabel="Floating"
            onPress={() => hear('floating')}
          />
        </Movable>
      </View>
      <Text testID="movable_place">{`${Math.round(place.x)}, ${Math.round(place.y)}`}</Text>
    </Page>
  )
}

/**
 * These must differ from one another: a name is the React key, the name for reordering and what a
 * dismissal filters by, so two equal ones would vanish together.
 */
const names = ['Prelude', 'Allemande', 'Courante', 'Sarabande', 'Minuet', 'Gigue', 'Aria', 'Fugue']

function Rows() {
  const [heard, hear] = useHeard()
  const [rows, setRows] = useState(names)
  // `to` counts gaps in the list as it was before the move. Both `to === from` and `to === from +
  // 1` therefore leave the order as it is.
  const reorder = (from: number, to: number) => {
    hear(`${from} to ${to}`)
    // `filter` makes a new array, so the `splice` below changes neither the state nor `names`,
    // which is the first state itself.
    const next = rows.filter((_, index) => index !== from)
    // Taking the row out moves all later gaps up by one, hence `to - 1` on the way down. From 0 to
    // 3, Prelude is put in at 2 of the shortened list, right before Sarabande, which had index 3.
    next.splice(to > from ? to - 1 : to, 0, rows[from]!)
    setRows(next)
  }
  // "Keep" is aligned to the start and other texts to the end, so a renamed label must be changed
  // in this comparison too.
  const behind = (text: string) => (
    <View style={{ flex: 1, justifyContent: 'center', padding: 16, backgroundColor: '#c4373a' }}>
      <Text style={{ color: '#fff', textAlign: text === 'Keep' ? 'start' : 'end' }}>{text}</Text>
    </View>
  )
  return (
    <Page>
      {heard}
      <ReorderArea
        order={rows}
        onReorder={reorder}
        liftedStyle={{ backgroundColor: colors.light, boxShadow: '0 4px 16px #0005' }}
      >
        {rows.map((name, index) => (
          <ReorderItem key={name} name={name} index={index}>
            <SwipeRow
              towards="both"
              behindStart={behind('Keep')}
              behindEnd={behind('Remove')}
              onSwiped={towards => {
                // Swiping changes no state but the heard words; the answer is true for "start" and
                // false otherwise. The row leaves the list in `onDismissed`, whose updater filters
                // the latest rows by name, so an index that has shifted meanwhile does no harm.
                hear(`swiped to the ${towards}`)
                return towards === 'start'
              }}
              onDismissed={() => setRows(rows => rows.filter(row => row !== name))}
            >
              <View
                testID={`row_${name}`}
                style={{ flexDirection: 'row', gap: 12, padding: 16, backgroundColor: 'Canvas' }}
              >
                <ReorderHandle testID={`handle_${name}`}>
                  <Text>≡</Text>
                </ReorderHandle>
                <Text>{name}</Text>
              </View>
            </SwipeRow>
          </ReorderItem>
        ))}
      </ReorderArea>
    </Page>
  )
}

function LongOrder() {
  // Built by a function, so that the 500 numbers are made for the first render and not again.
  const [order, setOrder] = useState(() => Array.from({ length: 500 }, (_, number) => number))
  // Counts gaps as `reorder` in `Rows` does, but with `toSpliced`, which copies and leaves the
  // state alone. From 4 to 1 the row goes in at 1, with nothing to subtract.
  const reorder = (from: number, to: number) => {
    const next = order.toSpliced(from, 1)
    setOrder(next.toSpliced(to > from ? to - 1 : to, 0, order[from]!))
  }
  // Three things must agree: `rowExtent` with the row's height of 56, the strings in `order` with
  // the items' names, and `index` with the place in `order`. The test ID `place_` follows the
  // position, `handle_` the row that is moved.
  return (
    <ScrollView testID="scroller" keyboardDismissMode="on-drag">
      <TextInput testID="filter" accessibilityLabel="Filter" style={{ height: 44 }} placeholder="Filter" />
      <ReorderArea
        order={order.map(String)}
        onReorder={reorder}
        liftedStyle={{ backgroundColor: colors.light }}
      >
        <LazyList
          count={order.length}
          rowExtent={56}
          render={index => (
            <ReorderItem key={order[index]} name={`${order[index]}`} index={index}>
              <View
                testID={`place_${index}`}
                style={{ flexDirection: 'row', alignItems: 'center', height: 56, gap: 12 }}
              >
                <ReorderHandle testID={`handle_${order[index]}`} style={{ padding: 16 }}>
                  <Text>≡</Text>
                </ReorderHandle>
                <Text>Row {order[index]}</Text>
              </View>
            </ReorderItem>
          )}
        />
      </ReorderArea>
    </ScrollView>
  )
}

function Fields() {
  const [heard, hear] = useHeard()
  // The ref hands back the first controller on each render, so the field and the buttons below
  // work on the same text. The focus controller is kept the same way.
  const text = useRef(new TextController('Aria')).current
  const focus = useRef(new FocusController()).current
  // Its ref hangs on the row of buttons, not on the field, and "leave" drops the focus through it.
  const context = useViewContext()
  const field = { height: 44, paddingHorizontal: 12, borderRadius: 8, backgroundColor: colors.card } as const
  return (
    <Page>
      {heard}
      <TextInput
        testID="name"
        accessibilityLabel="Name"
        controller={text}
        focusController={focus}
        style={field}
        placeholder="What is it called?"
        placeholderStyle={{ fontStyle: 'italic' }}
        onChangeText={hear}
        onSubmitEditing={name => hear(`submitted ${name}`)}
        onFocus={() => hear('focused')}
        onBlur={() => hear('left')}
      />
      <View ref={context.ref} style={{ flexDirection: 'row', gap: 8 }}>
        {Object.entries({
          // The keys serve as React key, test ID and label at once, so renaming one changes all
          // three. The first two actions go through the text controller, the third through the
          // focus controller.
          clear: () => text.clear(),
          select: () => text.selectAll(),
          focus: () => focus.focus(),
          leave: () => dropFocus(context),
        }).map(([name, action]) => (
          <Pressable key={name} testID={name} style={card} onPress={action}>
            <Text>{name}</Text>
          </Pressable>
        ))}
      </View>
      <TextInput
        testID="year"
        accessibilityLabel="Year"
        keyboardType="numeric"
        style={field}
        editRules={{ digitsOnly: true, least: 1975, most: 2023 }}
        placeholder="1975 to 2023"
        selectTextOnFocus
      />
      <TextInput
        testID="secret"
        accessibilityLabel="Token"
        style={field}
        secureTextEntry
        defaultValue="token"
      />
      <View keepsFocus testID="keeping" style={card}>
        <Text>A tap here leaves the focus where it is</Text>
      </View>
      <View testID="nothing" style={{ flex: 1 }} />
    </Page>
  )
}

function Values() {
  const [heard, hear] = useHeard()
  // Follows the slider while it moves, and the text below prints it with two digits. The heard
  // words are separate: the start is said unrounded, as "from 0.5", the end as "to 0.50".
  const [level, setLevel] = useState(0.5)
  // Belongs to the first switch. The "stubborn" one, like the "refusing" slider, has a fixed value
  // and no handler, so its prop stays the same whatever a person does.
  const [isOn, setIsOn] = useState(false)
  // Has three states, and the mark must test for "mixed" first: as a string that isn't empty it
  // counts as true and would otherwise show as checked.
  const [isChecked, setIsChecked] = useState<boolean | 'mixed'>('mixed')
  return (
    <Page>
      {heard}
      <Slider
        testID="level"
        accessibilityLabel="Level"
        value={level}
        onSlidingStart={value => hear(`from ${value}`)}
        onValueChange={setLevel}
        onSlidingComplete={value => hear(`to ${value.toFixed(2)}`)}
        style={{ color: colors.strong }}
      />
      <Text testID="level_value">{level.toFixed(2)}</Text>
      <Slider testID="refusing" accessibilityLabel="Refusing" value={2} maximumValue={4} steps={4} />
      <Slider disabled testID="off" accessibilityLabel="Off" value={0.3} />
      <Switch testID="switch" accessibilityLabel="Radio" value={isOn} onValueChange={setIsOn} />
      <Switch testID="stubborn" accessibilityLabel="Stubborn" value={false} />
      <Toggle
        testID="checkbox"
        accessibilityRole="checkbox"
        value={isChecked}
        onValueChange={setIsChecked}
        style={{ flexDirection: 'row', gap: 8 }}
      >
        <Text>{isChecked === 'mixed' ? '▣' : isChecked ? '☑' : '☐'}</Text>
        <Text>Downloads only</Text>
      </Toggle>
    </Page>
  )
}

/**
 * Each `render` returns an element instead of calling the component, so the hooks belong to the
 * page and not to whoever calls `render`.
 */
export const touchPages: GalleryPage[] = [
  { name: 'presses', render: () => <Presses /> },
  { name: 'drags', render: () => <Drags /> },
  { name: 'rows', render: () => <Rows /> },
  { name: 'long_order', render: () => <LongOrder /> },
  { name: 'fields', render: () => <Fields /> },
  { name: 'values', render: () => <Values /> },
]
