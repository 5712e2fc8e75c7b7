/*
 * Shows compositions in lists, in an artist's browser and at the head of their pages. All pages
 * share one core, filled when the module loads: the works are stored there as metadata, and the
 * views get little more than ids made from the same keys. The browser page runs on a small
 * notifier whose sort settings also belong to the module, so they survive leaving the page and
 * coming back.
 */
import type { ReactNode } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { CompositionMetadata } from '#src/records/metadata.ts'
import { BrowserGroupFilters } from '#src/ui/lists/albums_recordings_browser_state.ts'
import type { ArtistCompositionBrowserState } from '#src/ui/lists/object_browser_states.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { CompositionAttributionTile } from '../compositions/composition_attribution_tile.tsx'
import { CompositionRow, CompositionTile } from '../compositions/composition_row.tsx'
import {
  CompositionListSection,
  CompositionSearchResults,
  NotableCompositionsSection,
} from '../compositions/composition_sections.tsx'
import { CompositionsBrowser } from '../compositions/compositions_browser.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'

const core = new SampleCore()
const [marrow, fenn] = ['Tilda Marrow', 'Oskar Fenn'].map(name => ({ artistId: name, name }))
/**
 * The keys become composition ids and image uris. A work without composers of its own, such as
 * 'arabic', gets Tilda Marrow in the loop below.
 */
const works: Record<string, object> = {
  symphony: {
    title: 'Symphony of the Sea Wall',
    compositionStartDate: '18040000',
    compositionEndDate: '18080000',
  },
  long: {
    title: 'Variations on a Song That the Fishermen Sing While They Mend Their Nets, for Nine Players',
    composers: [marrow, fenn],
    compositionStartDate: '18100000',
  },
  arabic: { title: 'سيمفونية المنارة' },
  mass: { title: 'Harbour Mass', composers: [] },
}
// The work's own fields are spread last, so the empty list of 'mass' replaces the default composer
// and leaves it with none, while 'long' has two. The results are dropped; nothing here waits for
// the storing.
for (const [compositionId, fields] of Object.entries(works))
  void core.objects.storeObject(
    'composition',
    CompositionMetadata.parse({
      compositionId,
      composers: [marrow],
      imageUri: `api:${compositionId}`,
      performanceCount: 12,
      ...fields,
    }),
  )
core.libraryManager.pendingAddToLibrary('me', 'symphony')

const compositions = Object.keys(works).map(compositionId => ({ compositionId }))
/**
 * Object keys keep their order of insertion, so the first three are symphony, long and arabic, and
 * the rest is mass alone. A work inserted before mass would push one of the three into the 'Mass'
 * group.
 */
const forms = [
  { form: 'Symphony', localizedForm: undefined, compositions: compositions.slice(0, 3) },
  { form: 'Mass', localizedForm: undefined, compositions: compositions.slice(3) },
]

/**
 * Has just the members written out here; the cast below hides from the type checker whatever else
 * the browser state declares. A view that starts to read another member finds undefined at run
 * time.
 */
class SampleBrowserState extends ChangeNotifier {
  sort = 'CompositionsDetailsBrowserSort.popularity'
  readonly browserSpec = { ascending: false }
  readonly data = {
    groups: [{ items: compositions.map(work => ({ ...work, sortKey: '', isInLibrary: true })) }],
  }
  /**
   * Records the choice and tells the listeners. The items stay in the order of works, whatever the
   * sort.
   */
  sortBy(sort: string) {
    this.sort = sort
    this.notifyListeners()
  }
  /**
   * Changes browserSpec in place, so its identity stays the same and listeners learn of the change
   * through the notification. Returns the new direction: the first call turns false into true and
   * returns true.
   */
  invertSortOrder() {
    this.browserSpec.ascending = !this.browserSpec.ascending
    this.notifyListeners()
    return this.browserSpec.ascending
  }
}
const browser = new SampleBrowserState() as unknown as ArtistCompositionBrowserState
const filters = new BrowserGroupFilters(core)

const Sample = ({ children }: { children: ReactNode }) => (
  <SampleCoreScope core={core}>{children}</SampleCoreScope>
)

/**
 * Given to both stored works, the first in the narrow layout and the second in the wide one. The
 * last tile on that page gets neither work nor facts, to show the head with nothing to fill it.
 */
const facts = { period: 'Romantic', form: 'Symphony', lengthSeconds: 4200 }

/** Works, as lists and their own pages show them. */
export const compositionPages: GalleryPage[] = [
  ...routedPages('compositions in lists', () => (
    <Sample>
      <NotableCompositionsSection forms={forms} additionalDetailType="dateAndComposer" />
      <CompositionSearchResults results={{ compositions, libraryCompositions: [] }} libraryOnly={false} />
      <CompositionListSection
        title="In your library"
        onHeaderTap={() => {}}
        compositions={compositions.slice(0, 2)}
      />
      <CompositionRow
        compositionId="symphony"
        additionalDetailType="composer"
        showType
        transparentBackground={false}
      />
      <View style={{ flexDirection: 'row', gap: 16, marginTop: 16 }}>
        <CompositionTile compositionId="symphony" size={150} />
        <CompositionTile compositionId="long" size={150} displayObjectTypeCaption />
      </View>
    </Sample>
  )),
  ...routedPages('the compositions of an artist', () => (
    <Sample>
      <CompositionsBrowser state={browser} filters={filters} showImages />
    </Sample>
  )),
  ...routedPages('the head of a composition', () => (
    <Sample>
      {['symphony', 'long'].map((compositionId, index) => (
        <CoreObjectWidget
          key={compositionId}
          type="composition"
          objectId={compositionId}
          builder={work => (
            <CompositionAttributionTile composition={work} facts={facts} isWideScreen={index > 0} />
          )}
        />
      ))}
      <CompositionAttributionTile composition={undefined} facts={undefined} isWideScreen={false} />
    </Sample>
  )),
]
