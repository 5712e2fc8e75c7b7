/*
 * Builds a gallery page for an artist with nearly every section filled. Names and titles are
 * stored as objects in a SampleCore, and the parts of the page refer to them by id. A fake
 * getArtistPage sends those parts, while the browsers for albums, recordings and compositions get
 * empty results from the API in the service locator. All of this is prepared when the module
 * loads, so it must stay above the exported page.
 */
import { di } from '#common/service_locator.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { API } from '#src/server_api/api.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ArtistPage } from './artists/artist_page.tsx'

// Other pages of the gallery ask it for other things.
if (!di.isRegistered(API)) di.registerSingleton(API, {} as API)
/**
 * A successful answer with no groups, shared by all three browsers below.
 */
const browse = async () => ({
  data: { groups: [], filterInfo: { isCompleteCount: 0, isNotCompleteCount: 0 } },
})
// Added to the registered object rather than put in its place, so calls that other gallery pages
// have set up on it remain.
Object.assign(di.get(API), {
  browseAlbumsByArtist: browse,
  browseRecordingsByArtist: browse,
  browseCompositionsByArtist: browse,
})

const core = new SampleCore()
const names = [
  'The Philharmonic Orchestra and Choir of the Northern Lowlands',
  'Tilda Marrow',
  'Oskar Fenn',
  'Ice on the Line',
]
/**
 * The first name belongs to the artist of the page, 'artist 0'. The other three, 'artist 1' to
 * 'artist 3', fill the sections about related artists.
 */
const [long, ...others] = names.map((name, index) => ({ artistId: `artist ${index}`, name }))
// The page's own artist is stored too, since its info part has an id but no name.
for (const artist of [long, ...others]) void core.objects.storeObject('artist', ArtistMetadata.parse(artist))
const albums = ['Tidewater', 'All the Winters That Nobody Wrote Down'].map((title, index) => ({
  albumId: `album ${index}`,
  title,
}))
for (const { albumId, title } of albums)
  void core.objects.storeObject('album', albumMetadata(albumId, { title, releaseDate: '20190704' }))
/**
 * Twelve for the popular tracks; other sections take the first one or the first three of the same
 * list. Only ids are kept here, and the titles go to the store below.
 */
const tracks = Array.from({ length: 12 }, (_, index) => ({ trackId: `track ${index}` }))
for (const { trackId } of tracks)
  void core.objects.storeObject('track', trackMetadata(trackId, { title: `A song, ${trackId}` }))

/**
 * Each key is the end of a part's name: info is sent as 'page.artist.info'. Keys must therefore
 * match the names that the page listens for, or the section stays away.
 */
const parts: Record<string, object> = {
  info: {
    artistId: long!.artistId,
    genres: ['Chamber music', 'Folk'],
    type: 'group',
    birthDate: '19210400',
    birthPlace: 'Groningen, Netherlands',
    deathDate: '20190704',
  },
  popular_tracks: { tracks },
  popular_tracks_in_library: { tracks: tracks.slice(0, 1) },
  key_members_of: { artists: others },
  top_conductors_of: { artists: others },
  performing_the_music_of: { artist: others[0], tracks: tracks.slice(0, 3) },
  top_performers: { artists: others },
  relationships: { relationships: others.map(({ artistId }) => ({ artistId, type: 'Influenced' })) },
  collaborators: { artists: others.slice(0, 2), tracks },
  artists_born_in: { artists: others, isGroupsOnly: true, location: 'Groningen' },
  in_their_prime: { startYear: 1961, endYear: 1954, albums },
  also_known_as: { artists: others },
  around_the_web: {
    refs: ['OfficialWebsite', 'Facebook', 'Wikipedia'].map(type => ({
      type,
      url: `https://${type}.example`,
    })),
  },
  member_of: { artists: others },
  relative_of: { artists: others },
}
/**
 * Sent without content, so that these sections are answered too but have nothing to show.
 */
const emptyParts = [
  'library_albums',
  'library_compositions',
  'recommended_albums',
  'notable_compositions',
  'similar_composers',
  'similar_artists',
  'new_releases_for_fans_of',
  'biography',
]
const page = new TestPage()
Object.assign(core.connectivity, new TestPageCore().connectivity, { isOnline: true })
Object.assign(core.api, {
  // Every call opens a stream of its own, so the page can be shown or loaded more than once.
  getArtistPage: () => {
    const stream = page.open()
    // Waits until the stream has been returned, so the caller can subscribe before the first part
    // is sent. Sending right away would run before anyone could listen.
    queueMicrotask(() => {
      for (const name of emptyParts) stream.next(partOf(`page.artist.${name}`))
      for (const [name, part] of Object.entries(parts)) stream.next(partOf(`page.artist.${name}`, part))
      // Ends the load; without it the page would go on waiting for more parts.
      stream.complete()
    })
    return stream
  },
  transformImageUri: () => undefined,
})
Object.assign(core, { flags: { enableNugs: false } })

/** What the artists of a demo library don't have. */
export const artistPages: GalleryPage[] = routedPages('artist with long names and many friends', () => (
  <TabletLayoutsScope>
    <SampleCoreScope core={core}>
      <View style={{ height: 760 }}>
        <ArtistPage artistId={long!.artistId} />
      </View>
    </SampleCoreScope>
  </TabletLayoutsScope>
))
