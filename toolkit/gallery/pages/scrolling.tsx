import { useState } from 'react'
import { Pressable, Text, View } from '../../views/basic.ts'
import { LazyGrid, LazyList } from '../../views/lazy_list.tsx'
import { ScrollView } from '../../views/scroll_view.tsx'
import type { GalleryPage } from '../gallery.tsx'

const hue = (index: number) => `hsl(${(index * 47) % 360} 45% 55%)`

function Row({ index }: { index: number }) {
  const [taps, setTaps] = useState(0)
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

function LongList({ count }: { count: number }) {
  return (
    <ScrollView testID="list">
      <LazyList count={count} rowExtent={64} render={index => <Row index={index} />} />
    </ScrollView>
  )
}

function Measured() {
  return (
    <ScrollView testID="list">
      <View style={{ padding: 16 }}>
        <Text style={{ fontSize: 24, fontWeight: 700 }}>Rows of any height</Text>
      </View>
      <LazyList
        style={{ paddingHorizontal: 16 }}
        gap={8}
        render={index =>
          index < 2000 && (
            <View testID={`row_${index}`} style={{ padding: 12, borderRadius: 8, backgroundColor: '#8882' }}>
              <Text>
                {index}
                {' and some words'.repeat((index * 7) % 23)}
              </Text>
            </View>
          )
        }
      />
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
    </ScrollView>
  )
}

export const scrollingPages: GalleryPage[] = [
  { name: 'long_list', render: () => <LongList count={25_000} /> },
  { name: 'measured_rows', render: () => <Measured /> },
]
