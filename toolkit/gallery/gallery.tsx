import { type ReactNode, useState } from 'react'
import { Contained } from '../tree/contained.tsx'
import { Pressable, Text, View } from '../views/basic.ts'

/** A page of the gallery: views in their sizes and states, for looking at and for the browser tests. */
export interface GalleryPage {
  name: string
  render: () => ReactNode
}

/** Shows one page at a time, chosen from a list; a test opens one by its name. */
export function Gallery({ pages }: { pages: GalleryPage[] }) {
  const [name, setName] = useState<string>()
  const page = pages.find(page => page.name === name)
  if (page) {
    return (
      <View style={{ flex: 1 }}>
        <Pressable testID="gallery_back" style={{ padding: 12 }} onPress={() => setName(undefined)}>
          <Text style={{ fontSize: 14 }}>‹ {page.name}</Text>
        </Pressable>
        <View style={{ flex: 1 }}>
          <Contained what={`The gallery page ${page.name}`}>{page.render()}</Contained>
        </View>
      </View>
    )
  }
  return (
    <View
      style={{
        flex: 1,
        flexDirection: 'row',
        flexWrap: 'wrap',
        alignContent: 'flex-start',
        gap: 8,
        padding: 16,
      }}
    >
      {pages.map(({ name }) => (
        <Pressable
          key={name}
          testID={`gallery_${name}`}
          style={{ paddingHorizontal: 14, paddingVertical: 10, borderRadius: 8, backgroundColor: '#8882' }}
          pressedStyle={{ backgroundColor: '#8885' }}
          onPress={() => setName(name)}
        >
          <Text>{name}</Text>
        </Pressable>
      ))}
    </View>
  )
}
