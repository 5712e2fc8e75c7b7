/*
 * A gallery page of plain texts, one of them kept to a single line and one with a bold run inside,
 * and a button that counts its taps.
 */
import { useState } from 'react'
import { Pressable, Text, View } from '../../views/basic.ts'
import type { GalleryPage } from '../gallery.tsx'

function Basics() {
  // Leaving the page unmounts it, so the count is 0 again when it is next opened.
  const [taps, setTaps] = useState(0)
  return (
    <View style={{ padding: 16, gap: 12 }}>
      <Text style={{ fontSize: 24, fontWeight: 700 }}>Texts and buttons</Text>
      <Text numberOfLines={1}>
        One line that is cut at its end because there is much more to say than fits into the width of a phone
      </Text>
      <Text>
        Runs <Text style={{ fontWeight: 700 }}>within</Text> a text
      </Text>
      <Pressable
        testID="counter"
        style={{ padding: 16, borderRadius: 24, backgroundColor: '#3451d1', alignItems: 'center' }}
        pressedStyle={{ backgroundColor: '#2a41a8' }}
        onPress={() => setTaps(taps + 1)}
      >
        <Text style={{ color: '#fff' }}>Tapped {taps} times</Text>
      </Pressable>
    </View>
  )
}

/**
 * render makes an element and doesn't call Basics itself, so the state belongs to Basics and not
 * to the caller.
 */
export const basicPages: GalleryPage[] = [{ name: 'basics', render: () => <Basics /> }]
