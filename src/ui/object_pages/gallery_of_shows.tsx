import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LiveShowPage } from './shows/show_page.tsx'

const core = new SampleCore()
const venue = {
  name: 'The Old Assembly Rooms above the Corn Exchange and Market Hall',
  city: 'Llanfairpwllgwyngyll',
  country: 'United Kingdom',
}
const notes = ['Recorded from the balcony.\n', '- *Night Ferry* without its last verse\n- two false starts']
const showData = { performanceDate: '2019-08-03T00:00:00.000', venue, notes }
void core.objects.storeObject('album', albumMetadata('long', { title: 'Assembly Rooms', showData }))
void core.objects.storeObject('album', albumMetadata('bare', { title: 'Somewhere', showData: {} }))
const titles = [
  'Night Ferry',
  'The Long Song about Everything That Went Wrong on the Way to the Coast',
  'Tide',
]
/**
 * The set's name is part of the track id, so a title played in both sets makes two tracks: 2 sets
 * of 3 titles store 6.
 */
const sets = ['First set', 'Second set, by request of the balcony and the bar'].map(setName => {
  const tracks = titles.map(title => ({ trackId: `${setName}: ${title}`, title }))
  for (const { trackId, title } of tracks)
    void core.objects.storeObject('track', trackMetadata(trackId, { title }))
  return { setName, trackCount: titles.length, lengthSeconds: 4500, tracks }
})
const page = new TestPage()
// The later source wins in Object.assign: isOnline is true whatever the copied connectivity says.
Object.assign(core.connectivity, new TestPageCore().connectivity, { isOnline: true })
Object.assign(core.api, {
  getShowPage: (albumId: string) => {
    const stream = page.open()
    // The microtask runs after the stream has been returned, so a caller that listens at once is
    // there before the first part.
    queueMicrotask(() => {
      const albumArtistWithLinks = 'Tilda Marrow & the Philharmonic Choir of the Northern Lowlands'
      stream.next(partOf('page.show.info', { albumId, lengthSeconds: 9000, albumArtistWithLinks }))
      // 'long' gets both sets, another id just the first.
      stream.next(partOf('page.show.tracks', { sets: albumId === 'long' ? sets : sets.slice(0, 1) }))
      stream.complete()
    })
    return stream
  },
  transformImageUri: () => undefined,
})
Object.assign(core, { flags: { enableNugs: true } })

/**
 * The albumId must be one stored above, 'long' or 'bare'. Both pages share the one core.
 */
const showPage = (name: string, albumId: string) =>
  routedPages(name, () => (
    <TabletLayoutsScope>
      <SampleCoreScope core={core}>
        <View style={{ height: 760 }}>
          <LiveShowPage albumId={albumId} />
        </View>
      </SampleCoreScope>
    </TabletLayoutsScope>
  ))

/** What the shows of a demo library don't have, or have and these don't. */
export const showPages: GalleryPage[] = [
  ...showPage('live show with long names', 'long'),
  ...showPage('live show of which little is known', 'bare'),
]
