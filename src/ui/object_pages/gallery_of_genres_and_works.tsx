/*
 * Builds gallery pages for a genre and a composition, each once with long texts and once as not
 * found. Both page kinds share one table of answers and one function that looks them up, by the
 * genre's name or the composition's id. What the parts don't carry, such as the title and
 * composers of the work, is stored as an object in the SampleCore beforehand.
 */
import type { ReactNode } from 'react'
import { of } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { CompositionMetadata } from '#src/records/metadata.ts'
import { API } from '#src/server_api/api.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { CompositionPage } from './compositions/composition_page.tsx'
import { GenrePage } from './genres/genre_page.tsx'

/**
 * An answer without groups, so the browsers of albums and recordings come out empty instead of
 * failing.
 */
const noRecordings = async () => ({ data: { groups: [], filterInfo: {} } })
if (!di.isRegistered(API)) {
  const calls = { browseAlbumsByComposition: noRecordings, browseRecordingsByComposition: noRecordings }
  di.registerSingleton(API, calls as never)
}

const core = new SampleCore()
const title = 'Variations on a Song That the Fishermen Sing While They Mend Their Nets, for Nine Players'
const composers = ['Tilda Marrow', 'Oskar Fenn'].map(name => ({ artistId: name, name }))
// The id must be the one used by the page and its info part, 'work', for the title to be found.
void core.objects.storeObject(
  'composition',
  CompositionMetadata.parse({ compositionId: 'work', title, composers, performanceCount: 1 }),
)

/**
 * Serves as the name shown, the key in the table below and the name given to GenrePage, so these
 * can't drift apart.
 */
const genre = 'Songs of the Northern Coast and the Islands Before It'
/**
 * The sentence six times over, bracketed markup included, used as the description of both the
 * genre and the work.
 */
const text = Array(6).fill('Sung by [[2|whoever]] has to wait for the tide.').join(' ')
/**
 * Keyed by what the page asks for. The entry for missing serves both kinds of page, as its single
 * part isn't tied to either.
 */
const pages: Record<string, ReturnType<typeof partOf>[]> = {
  [genre]: [
    partOf('page.genre.info', {
      name: genre,
      parent: 'Folk',
      localizedParent: 'Folk music',
      description: text,
      subGenres: Array.from({ length: 7 }, (_, index) => ({ name: `Shanties of harbour ${index + 1}` })),
    }),
    ...[
      'your_albums',
      'your_artists',
      'new_releases_for_fans_of',
      'recommended_albums',
      'recommended_artists',
      'top_composers',
      'notable_compositions',
      'popular_stations',
      'local_stations',
    ].map(name => partOf(`page.genre.${name}`)),
  ],
  work: [
    partOf('page.composition.info', {
      compositionId: 'work',
      period: 'Romantic',
      form: 'Variations',
      lengthSeconds: 4000,
    }),
    partOf('page.composition.parts', {
      parts: Array.from({ length: 9 }, (_, index) => ({
        title: `${index + 1}. Andante con moto, quasi una ninna nanna`,
        parts: [],
      })),
    }),
    partOf('page.composition.description', { text }),
  ],
  missing: [partOf('page.not_found')],
}
/**
 * Sends all parts as soon as it is subscribed to and then completes, so these pages don't linger
 * in loading. The id has to be in the table: spreading undefined would throw.
 */
const open = (id: string) => of(...pages[id]!)
Object.assign(core.connectivity, new TestPageCore().connectivity, { isOnline: true })
// One function stands behind both calls, because each passes its name or id as the first argument.
Object.assign(core.api, { getGenrePage: open, getCompositionPage: open, transformImageUri: () => undefined })

/**
 * Takes a finished element, so genres and compositions can use the same frame. The core is shared
 * by all four pages.
 */
const pageOf = (name: string, page: ReactNode) =>
  routedPages(name, () => (
    <TabletLayoutsScope>
      <SampleCoreScope core={core}>
        <View style={{ height: 760 }}>{page}</View>
      </SampleCoreScope>
    </TabletLayoutsScope>
  ))

/** What the genres and compositions of a demo library don't show. */
export const genreAndWorkPages: GalleryPage[] = [
  ...pageOf('genre with long names', <GenrePage genre={{ name: genre }} />),
  ...pageOf('genre that is missing', <GenrePage genre={{ name: 'missing' }} />),
  ...pageOf('composition with long names', <CompositionPage compositionId="work" />),
  ...pageOf('composition that is missing', <CompositionPage compositionId="missing" />),
]
