/*
 * Shows the works of an artist as a list of cards that can be sorted and filtered. The state
 * brings the groups and the sort order, the filters narrow the groups, and the component listens
 * to both, so a change in either renders the list anew. An Item starts from an id: it reports a
 * label for the scroll bar and leaves the loading to CoreObjectWidget, which hands the work to the
 * card. The texts that identify a sort order must agree between the table, the state and labelOf.
 */
import { useMemo } from 'react'
import { CompositionCard } from '#src/design_system/controls/tiles/attribution_cards.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import type { BrowserGroupFilters } from '#src/ui/lists/albums_recordings_browser_state.ts'
import type { ArtistCompositionBrowserState } from '#src/ui/lists/object_browser_states.ts'
import type { SortMenuItemInfo } from '#src/ui/menus/sort_menu_items.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import { CommonScrollLabels, type ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Cover } from '../albums/album_image.tsx'
import { ArtistCollectionManagementBar } from '../artists/artist_collection_management_bar.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'

/**
 * An entry with a title becomes an item of the sort menu, in the order written here, while scheme
 * names the order in use as the bar's menuTitle. Both are functions because the localized texts
 * are at hand only while rendering.
 */
const sorts: Readonly<Record<string, { title?: (s: S) => string; scheme: (s: S) => string }>> = {
  'CompositionsDetailsBrowserSort.compositionDate': {
    title: s => s.compositionDate,
    scheme: s => s.compositionsByCompositionDate,
  },
  'CompositionsDetailsBrowserSort.popularity': {
    title: s => s.popularity,
    scheme: s => s.compositionsByPopularity,
  },
  'CompositionsDetailsBrowserSort.title': { title: s => s.title, scheme: s => s.compositionsByTitle },
  // Nobody can choose it, but it may have been chosen long ago.
  'CompositionsDetailsBrowserSort.catalogNumber': { scheme: s => s.compositionsByCatalogNumber },
}

const orientationOf = (isAscending: boolean) => (isAscending ? 'down' : 'up')

export interface CompositionsBrowserProps {
  state: ArtistCompositionBrowserState
  /** Shared with other lists of the page. */
  filters: BrowserGroupFilters
  showImages: boolean
}

/** All works of an artist. It stands in the page's scroll view. */
export function CompositionsBrowser({ state, filters, showImages }: CompositionsBrowserProps) {
  const s = useS()
  useListenable(state)
  useListenable(filters)
  // Until the state has data there are no groups, and the bar stands above an empty list.
  const groups = state.data?.groups ?? []
  // With flatMap an entry can yield no item at all: the four entries make three items, as
  // catalogNumber has no title.
  const sortItems = Object.entries(sorts).flatMap(([identifier, { title }]): SortMenuItemInfo[] =>
    title
      ? [
          {
            identifier,
            title: title(s),
            orientation: orientationOf(state.browserSpec.ascending),
            // Inverting changes the state and returns whether the order is now ascending, so the
            // menu gets its new arrow without reading the state again.
            onInverted: () => orientationOf(state.invertSortOrder()),
            isSelected: state.sort === identifier,
          },
        ]
      : [],
  )
  // The filters work on whole groups; what they leave is joined into one flat list, in the order
  // of the groups.
  const compositions = filters.apply(groups).flatMap(({ items }) => items)
  return (
    <>
      <ArtistCollectionManagementBar
        initialSelection="popular_compositions"
        menuTitle={sorts[state.sort]?.scheme(s) ?? s.compositions}
        sortItems={sortItems}
        filters={filters}
        groups={groups}
        onSelected={identifier => {
          // Only an identifier from the table changes the order. Another one, such as the initial
          // 'popular_compositions', is just handed back.
          if (identifier in sorts) state.sortBy(identifier)
          return identifier
        }}
      />
      <LazyList
        count={compositions.length}
        rowExtent={120}
        render={index => {
          // The list's count is the length of this same array, so an index below it has an entry.
          const { compositionId } = compositions[index]!
          return (
            <Item
              key={compositionId}
              compositionId={compositionId}
              sort={state.sort}
              showImage={showImages}
            />
          )
        }}
      />
    </>
  )
}

/**
 * Sorted by date, a work is labelled with its year, and sorted by title, with its title. In the
 * other orders neither would tell the place in the list, so the title is passed as undefined. A
 * work that wasn't found gives undefined too, through the empty object.
 */
function labelOf(composition: Composition | undefined, sort: string) {
  const { title, compositionStartDate } = composition?.state ?? {}
  if (sort === 'CompositionsDetailsBrowserSort.compositionDate')
    return CommonScrollLabels.yearString(compositionStartDate)
  return CommonScrollLabels.title(sort === 'CompositionsDetailsBrowserSort.title' ? title : undefined)
}

interface ItemProps {
  compositionId: string
  sort: string
  showImage: boolean
}

function Item({ compositionId, sort, showImage }: ItemProps) {
  const { objects } = useCore()
  // The work may be in memory or come as a Promise, and a label may be either as well, so what is
  // at hand needs no wait. The memo keeps the same label until the id or the order changes;
  // without it each rendering would read the work again and report another Promise.
  const label = useMemo((): ScrollLabel => {
    const composition = objects.readObject('composition', compositionId)
    return composition instanceof Promise
      ? composition.then(found => labelOf(found, sort))
      : labelOf(composition, sort)
  }, [objects, compositionId, sort])
  // The height must equal the rowExtent of 120 that the LazyList is given. The bottom padding lies
  // within it and keeps the cards apart.
  return (
    <ScrollLabelCubitReportWidget label={label}>
      <View style={{ height: 120, paddingHorizontal: 16, paddingBottom: 10 }}>
        <CoreObjectWidget
          type="composition"
          objectId={compositionId}
          fetchOnDemand
          builder={composition => <CompositionsBrowserCard composition={composition} showImage={showImage} />}
        />
      </View>
    </ScrollLabelCubitReportWidget>
  )
}

function CompositionsBrowserCard({
  composition,
  showImage,
}: {
  composition: Composition
  showImage: boolean
}) {
  const context = useViewContext()
  // Follows the work itself, so a new title or picture reaches the card without a new list.
  const { title, imageUri } = useStateOf(composition)
  return (
    <CompositionCard
      titleText={title}
      useLeadingSection={showImage}
      image={showImage && <Cover uri={imageUri} />}
      shape={{ borderRadius: 8 }}
      fillsWidth
      onTap={() => Navigate.compositionPage(context, composition.id)}
    />
  )
}
