/*
 * Gallery pages for views that measure their room or adapt to it. One shows the size that Measured
 * was given in many kinds of parents, one gathers what the layout callbacks report into a line of
 * text, and one has separators between items that wrap. Sizes and reports end up as text in views
 * with a testID, where a browser test can read them.
 */
import { Fragment, type ReactNode, useState } from 'react'
import { LineSeparator, Pressable, Text, View } from '../../views/basic.ts'
import { Fitted, InsetBelow, TwoColumns } from '../../views/boxes.ts'
import { type AvailableSize, Measured } from '../../views/measured.tsx'
import { ScrollView } from '../../views/scroll_view.tsx'
import type { Style } from '../../views/style.ts'
import { Swapper } from '../../views/swapper.tsx'
import type { GalleryPage } from '../gallery.tsx'

/**
 * Rounds to one decimal, and the unary plus drops a zero at the end: 340.0 becomes 340, while
 * 33.333 becomes 33.3.
 */
const format = ({ width, height }: AvailableSize) => `${+width.toFixed(1)} x ${+height.toFixed(1)}`

/** Tells the room that it has, in boxes of every kind. */
function Room({ id, style }: { id: string; style?: Style }) {
  return (
    <Measured testID={id} style={[{ backgroundColor: '#3451d133' }, style]}>
      {size => <Text style={{ fontSize: 12 }}>{format(size)}</Text>}
    </Measured>
  )
}

function Case({ style, children }: { style: Style; children: ReactNode }) {
  return <View style={[{ backgroundColor: '#8882' }, style]}>{children}</View>
}

/**
 * Each Room stands in another setting: alone, centred, beside others in a row or column, swapped,
 * placed absolutely, in scrollers of both directions, and inside the content of another Measured
 * that halves the width. Its id names the case.
 */
function Rooms() {
  return (
    <View style={{ flex: 1 }}>
      <View style={{ width: 360, gap: 8, padding: 10 }}>
        <Case style={{ height: 40 }}>
          <Room id="alone" />
        </Case>
        <Case style={{ height: 40, paddingHorizontal: 20, alignItems: 'center' }}>
          <Room id="centred" />
        </Case>
        <Case style={{ flexDirection: 'row', height: 40, gap: 10 }}>
          <View style={{ width: 50 }} />
          <Room id="rest_of_row" style={{ flex: 1 }} />
          <Room id="beside" />
        </Case>
        <Case style={{ height: 100, maxWidth: 200 }}>
          <Text>Above</Text>
          <Room id="below" />
          <Room id="rest_of_column" style={{ flex: 1 }} />
        </Case>
        <Swapper alignment="fill">
          <Room id="swapped" />
        </Swapper>
        <Case style={{ height: 40 }}>
          <Room id="placed" style={{ position: 'absolute', left: 10, right: 30, top: 5, bottom: 5 }} />
        </Case>
      </View>
      <ScrollView style={{ height: 60, flexGrow: 0 }}>
        <Room id="in_scroller" style={{ marginHorizontal: 15 }} />
      </ScrollView>
      <ScrollView horizontal style={{ height: 40 }}>
        <Room id="in_sideways" />
      </ScrollView>
      <Measured>
        {({ width }) => (
          <View style={{ width: width / 2, padding: 5 }}>
            <Room id="nested" />
          </View>
        )}
      </Measured>
    </View>
  )
}

const words = 'A text of some length, that goes on and on until there is no room for it any more. '

/**
 * The button switches isLong, which changes the cut text, the content of the inset, the label and
 * the height of the wide box together. The callbacks then set the state that the 'facts' line is
 * made of, so that line follows the layout by a further render.
 */
function Facts() {
  // The short text is the first 30 characters, "A text of some length, that go"; the long one is
  // the whole sentence three times.
  const [isLong, setLong] = useState(false)
  // Undefined until onOverflow first reports, which reads as 'whole'.
  const [isCut, setCut] = useState<boolean>()
  // Takes what onVisible passes as it is. The view that reports stands below 150 pixels of others
  // in a scroller 100 high, so it starts out of sight.
  const [seen, setSeen] = useState(0)
  // Starts at 0, which reads as 'one line' until the first onLayout; anything over 30 pixels
  // counts as two.
  const [height, setHeight] = useState(0)
  return (
    <View style={{ flex: 1, padding: 16, gap: 12 }}>
      <Pressable testID="longer" onPress={() => setLong(!isLong)}>
        <Text>Longer or shorter</Text>
      </Pressable>
      <View onOverflow={setCut}>
        <Text numberOfLines={2} onLayout={box => setHeight(box.height)}>
          {isLong ? words.repeat(3) : words.slice(0, 30)}
        </Text>
      </View>
      <Text testID="facts">
        {isCut ? 'cut' : 'whole'}, {height > 30 ? 'two lines' : 'one line'}, seen {seen}
      </Text>
      <InsetBelow testID="inset" inset={20}>
        {isLong && <Text>Something</Text>}
      </InsetBelow>
      <TwoColumns>
        <Text style={{ paddingEnd: 16 }}>Length</Text>
        <Text testID="length">1:02:03</Text>
        <Text style={{ paddingEnd: 16 }}>Released by</Text>
        <Text testID="label">{isLong ? words : 'A label'}</Text>
      </TwoColumns>
      <Fitted testID="card" by="scale-down" at={{ x: 0, y: 0 }} style={{ height: 60 }}>
        <View testID="wide" style={{ width: 716, height: isLong ? 240 : 100, backgroundColor: '#3451d1' }} />
      </Fitted>
      <ScrollView testID="seen_in" style={{ flexGrow: 0, height: 100 }}>
        <View style={{ height: 150 }} />
        <View style={{ height: 40, backgroundColor: '#3451d1' }} onVisible={setSeen} />
      </ScrollView>
    </View>
  )
}

/**
 * The empty item shows no text but still gets its separator, so two of them follow each other
 * between 'a' and 'b'. Items are the keys as well, so they have to differ and only one can be
 * empty.
 */
const SeparatedItems = () => (
  <View testID="separated" style={{ flexDirection: 'row', flexWrap: 'wrap' }}>
    {['a', '', 'b', 'c', 'd', 'e'].map((item, index) => (
      <Fragment key={item}>
        {index > 0 && (
          <LineSeparator>
            <Text style={{ width: 10 }}>|</Text>
          </LineSeparator>
        )}
        {item && <Text style={{ width: 100 }}>{item}</Text>}
      </Fragment>
    ))}
  </View>
)

/**
 * Gallery opens the first page with a matching name, so a name must not occur twice in all the
 * lists it is given.
 */
export const measuredPages: GalleryPage[] = [
  { name: 'rooms', render: () => <Rooms /> },
  { name: 'layout_facts', render: () => <Facts /> },
  { name: 'separated_items', render: () => <SeparatedItems /> },
]
