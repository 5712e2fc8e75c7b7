/*
 * Shows what the library holds of an artist as a sortable grid, with further kinds of albums as
 * tabs below it. The grid and the tabs take their albums from the same lookup and sorting
 * function, so one stored sort choice governs both. That choice lives in the preferences object,
 * which the menu handlers change in place before they ask for a new render. When neither the grid
 * nor a tab has an album, nothing is drawn.
 */
import { useState } from 'react'
import { di } from '#common/service_locator.ts'
import { CompoundSortKeyComparator } from '#common/sort_key_comparator.ts'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import type { LibraryAlbumSortKeys, LibraryAlbumsData } from '#src/server_answers/sections/artist_sections.ts'
import { useSectionPadding } from '#src/ui/layout/section_parameters.tsx'
import type { SortMenuItemInfo } from '#src/ui/menus/sort_menu_items.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { View } from '#toolkit/views/basic.ts'
import { BadgeScope } from '../album_badge_set.tsx'
import { AlbumTileRow } from './album_carousels.tsx'
import { SortableAlbumGridSection } from './sortable_album_grid_section.tsx'

interface Sort {
  key: keyof LibraryAlbumSortKeys
  title: (s: S) => string
  /** What the menu's button reads. */
  scheme: (s: S) => string
}

/**
 * The keys serve as the menu's identifiers and as the value stored in the preferences, so renaming
 * one makes an already stored choice unknown.
 */
const sorts: Readonly<Record<string, Sort>> = {
  'LibraryAlbumSort.popularity': {
    key: 'popularity',
    title: s => s.popularity,
    scheme: s => s.byPopularity,
  },
  'LibraryAlbumSort.date': { key: 'date', title: s => s.releaseDate, scheme: s => s.byDate },
  'LibraryAlbumSort.albumTitle': { key: 'albumTitle', title: s => s.title, scheme: s => s.byTitle },
}

/** The first group of these types, as the user wants albums to be sorted. */
export function libraryAlbumsOfGroup(
  { groups }: LibraryAlbumsData,
  types: readonly string[],
  { sort, sortIsAscending }: { sort: string; sortIsAscending: boolean },
): AlbumId[] {
  // Groups are tried in the order of the data, not of the types, and later matches are not merged
  // in. For types A and B, data with a group of B before one of A yields only the items of B.
  const items = groups.find(({ type }) => type !== undefined && types.includes(type))?.items ?? []
  const key = sorts[sort]?.key
  // A stored sort that isn't in the table leaves the albums in the order in which they came.
  if (!key) return items
  const compare = CompoundSortKeyComparator.get(sortIsAscending)
  // The copy matters because the items belong to the data passed in, which later renders read
  // again.
  return items.toSorted((a, b) => compare(a.sortKeys[key], b.sortKeys[key]))
}

interface OtherGroup {
  types: readonly string[]
  label: (s: S) => string
  title: (s: S) => string
  /**
   * Part of the storage id of the tab's row, as in AlbumsInMyLibrary_Bootlegs, and also its React
   * key.
   */
  id: string
}

/**
 * The tabs stand in this order, and those without albums are left out.
 */
const otherGroups: readonly OtherGroup[] = [
  {
    types: ['otherAlbums'],
    label: s => s.singlesAndEPs,
    title: s => s.singlesAndEPsInMyLibrary,
    id: 'SinglesAndEps',
  },
  {
    types: ['appearanceAlbums', 'withCollaboratorAlbums', 'composerAlbums'],
    label: s => s.appearances,
    title: s => s.appearancesInMyLibrary,
    id: 'Appearances',
  },
  { types: ['bootlegs'], label: s => s.bootlegs, title: s => s.bootlegsInMyLibrary, id: 'Bootlegs' },
  { types: ['productionAlbums'], label: s => s.production, title: s => s.production, id: 'Production' },
]

export interface AlbumsInMyLibraryProps {
  data: LibraryAlbumsData
  /** Then the albums are those with the composer's works. */
  isClassicalComposerOnly: boolean
}

/** What the library has of an artist. */
export function AlbumsInMyLibrary({ data, isClassicalComposerOnly }: AlbumsInMyLibraryProps) {
  const s = useS()
  const stored = di.get(PreferencesManager).libraryAlbumsPreferences
  // The preferences are no React state, so changing them redraws nothing. Each handler passes a
  // new object, which differs from the last by identity and so forces a render.
  const [, renderAnew] = useState({})
  const padding = useSectionPadding()
  const albums = libraryAlbumsOfGroup(
    data,
    [isClassicalComposerOnly ? 'composerAlbums' : 'mainAlbums'],
    stored,
  )
  const sortItems = Object.entries(sorts).map(([identifier, { title }]): SortMenuItemInfo => {
    const orientation = stored.sortIsAscending ? 'up' : 'down'
    return {
      identifier,
      title: title(s),
      orientation,
      isSelected: stored.sort === identifier,
      // The menu gets the direction after the change: an ascending sort is flipped to false and
      // answers 'down'.
      onInverted: () => {
        stored.sortIsAscending = !stored.sortIsAscending
        renderAnew({})
        return stored.sortIsAscending ? 'up' : 'down'
      },
    }
  })
  const tabs = isClassicalComposerOnly
    ? []
    : otherGroups.flatMap(({ types, label, title, id }) => {
        const others = libraryAlbumsOfGroup(data, types, stored)
        const storageId = `AlbumsInMyLibrary_${id}`
        const child = <AlbumTileRow key={id} albums={others} storageId={storageId} fetchOnDemand />
        return others.length === 0 ? [] : [{ label: label(s), title: title(s), child }]
      })
  // This return has to stay below the hooks, which must run in the same order on each render.
  if (albums.length === 0 && tabs.length === 0) return null
  return (
    <UiLogPoint sectionName="AlbumsInMyLibrary">
      <BadgeScope of="library">
        <View style={padding}>
          <SortableAlbumGridSection
            title={isClassicalComposerOnly ? s.fromMyLibrary : s.albumsInMyLibrary}
            albumIds={albums.map(({ albumId }) => albumId)}
            sort={stored.sort}
            sortSchemeTitle={sorts[stored.sort]?.scheme(s) ?? 'By ???'}
            sortItems={sortItems}
            onSortChosen={sort => {
              stored.sort = sort
              // Choosing a sort resets the direction: popularity starts descending, date and title
              // ascending, whatever the direction was before.
              stored.sortIsAscending = sort !== 'LibraryAlbumSort.popularity'
              renderAnew({})
            }}
            following={
              tabs.length === 0
                ? []
                : [
                    <Section
                      key="others"
                      sectionId="AlbumsMoreFromMyLibrary"
                      superTitle={albums.length > 0 ? s.moreFromMyLibrary : s.fromMyLibrary}
                      tabs={tabs}
                      padding={{ paddingBottom: 24 }}
                    />,
                  ]
            }
          />
        </View>
      </BadgeScope>
    </UiLogPoint>
  )
}
