/*
 * Draws the toolkit's side of the comparison: two buttons, and below them rows that come and go.
 * The benchmark finds everything by `testID`, so these names have to match those in yardstick.tsx
 * and in the conditions of toolkit.bench.ts.
 */
import { useState } from 'react'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/**
 * The height is the same 64 that `LazyList` gets as its `rowExtent`; change both together. As
 * constants, the styles are the same objects at each render.
 */
const row = { flexDirection: 'row', alignItems: 'center', height: 64, paddingHorizontal: 16 } as const
const cover = { width: 44, height: 44, borderRadius: 4, backgroundColor: '#8888', marginEnd: 12 } as const
const texts = { flex: 1 } as const
const title = { fontSize: 16 } as const
const subtitle = { fontSize: 13, color: '#666' } as const

/**
 * Texts follow from the index alone: row 100 reads 'Title 100' and 'Artist 3'.
 */
function Row({ index }: { index: number }) {
  return (
    <Pressable testID={`row_${index}`} style={row} onPress={() => {}}>
      <View style={cover} />
      <View style={texts}>
        <Text style={title}>Title {index}</Text>
        <Text style={subtitle}>Artist {index % 97}</Text>
      </View>
    </Pressable>
  )
}

/** Shows so many rows at a tap, and counts taps on a button. In a list only the rows near the window exist. */
export function PhoneScreen({ count, isList = false }: { count: number; isList?: boolean }) {
  // Hidden at first, so that the first press on 'show' mounts the rows and the next one removes
  // them.
  const [isShown, setShown] = useState(false)
  // Shown as a bare number, which the benchmark reads to know what the next tap must show.
  const [taps, setTaps] = useState(0)
  return (
    <View style={{ flex: 1 }}>
      <Pressable testID="show" style={{ height: 40 }} onPress={() => setShown(!isShown)}>
        <Text>Show</Text>
      </Pressable>
      <Pressable testID="count" style={{ height: 40 }} onPress={() => setTaps(taps + 1)}>
        <Text testID="taps">{taps}</Text>
      </Pressable>
      {isShown && isList && (
        <ScrollView testID="rows">
          <LazyList count={count} rowExtent={64} render={index => <Row index={index} />} />
        </ScrollView>
      )}
      {isShown && !isList && (
        <View testID="rows">
          {[...Array(count).keys()].map(index => (
            <Row key={index} index={index} />
          ))}
        </View>
      )}
    </View>
  )
}
