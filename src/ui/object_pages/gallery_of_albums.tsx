/*
 * Builds gallery pages that show the album page in three states: full of long texts, not found,
 * and stuck halfway. Titles, artists and formats are stored as objects in a SampleCore, while the
 * parts of each page come from a fake getAlbumPage. The id given to AlbumPage picks the answer.
 * All of the core is set up when the module loads, before any page is rendered.
 */
import { concat, NEVER, of } from 'rxjs'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { AlbumPage } from './albums/album_page.tsx'

const core = new SampleCore()
const artists = ['Tilda Marrow', 'Oskar Fenn', 'The Orchestra of the Northern Lowlands']
/**
 * Artists have their names as ids, so the album.info part below can pass the same list as
 * mainArtistsIds.
 */
const album = {
  title: 'All the Winters That Nobody Wrote Down, and What Became of the People Who Lived Through Them',
  albumArtist: artists.join(' / '),
  mainArtists: artists.map(name => ({ artistId: name, name })),
  originalReleaseDate: '19981100',
  releaseDate: '20190704',
  version: 'Twentieth Anniversary Edition',
  albumType: 'ExtendedPlay',
  isLive: true,
  containsExplicitContent: true,
  loudnessRange: 0.4,
  albumFormat: { format: 'FLAC', sampleRate: 192_000, bitsPerSample: 24, channels: 2 },
  contentSource: 'TIDAL',
}
/**
 * The ids are '0', '1' and '2', which the tracks part refers to. Together the tracks last 3 × 1600
 * = 4800 seconds, or an hour and twenty minutes.
 */
const tracks = ['Snow on the Line', 'A Very Long Way Down to the Water, and Up Again', 'Thaw'].map(
  (title, index) => ({
    ...trackMetadata(`${index}`, { title, lengthSeconds: 1600 }),
  }),
)
// The parts carry only track ids, so titles and lengths have to be found in the store.
for (const track of tracks) void core.objects.storeObject('track', track)
void core.objects.storeObject('album', albumMetadata('album', album))

/**
 * Nine paragraphs, long enough to try how the page copes with a long text.
 */
const review = {
  language: 'en',
  source: 'wikipedia',
  text: Array(9)
    .fill('Nobody knows how it was recorded. The ice can be heard in the second half.')
    .join('\n\n'),
}
/**
 * Keyed by album id. An id without an entry here would throw in getAlbumPage, as undefined can't
 * be spread.
 */
const answers = {
  album: [
    partOf('page.album.info', {
      albumId: 'album',
      mainArtistsIds: artists,
      genres: ['Folk', 'Chamber music'],
      rating: 7,
      isIdentified: false,
      recordingStartDate: '19970200',
      recordingEndDate: '19980300',
      labels: ['Polar Lane'],
      releaseProductCode: 'PL 12',
    }),
    partOf('page.album.tracks', {
      tracks: tracks.map(({ trackId }) => ({ trackId, credits: [], isCompositionInteresting: false })),
    }),
    partOf('page.album.review', { text: review.text }),
    partOf('page.album.reviewv2.rovi-albums:en'),
    partOf('page.album.reviewv2.wikipedia:en', review),
  ],
  missing: [partOf('page.not_found')],
}
// The last argument wins, so the core is online whatever the copied connectivity says.
Object.assign(core.connectivity, new TestPageCore().connectivity, { isOnline: true })
Object.assign(core.api, {
  // The slow album sends one part and then neither ends nor fails, so its page never finishes
  // loading. The others send all their parts at once and complete.
  getAlbumPage: (albumId: keyof typeof answers | 'slow') =>
    albumId === 'slow' ? concat(of(partOf('page.album.discs')), NEVER) : of(...answers[albumId]),
  transformImageUri: () => undefined,
})
Object.assign(core, { flags: { enableBoxSets: false } })

/**
 * The fixed height gives the page a bounded space in the gallery.
 */
const pageOf = (name: string, albumId: string) =>
  routedPages(name, () => (
    <TabletLayoutsScope>
      <SampleCoreScope core={core}>
        <View style={{ height: 760 }}>
          <AlbumPage albumId={albumId} />
        </View>
      </SampleCoreScope>
    </TabletLayoutsScope>
  ))

/** What the albums of a demo library don't show. */
export const albumPages: GalleryPage[] = [
  ...pageOf('album with long names', 'album'),
  ...pageOf('album that is missing', 'missing'),
  ...pageOf('album that is slow to come', 'slow'),
]
