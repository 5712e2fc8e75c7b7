/*
 * Shows the five browsers of the library (albums, artists, composers, compositions and tracks)
 * with one page whose differences are gathered in `looks`. `LibraryBrowserPage` makes a
 * `LibraryBrowserPageState` for its kind, and `LibraryBrowser` reads the ids from it and chooses
 * the view for the kind and the width of the screen. Filters, sort and direction are changed by
 * assigning to that state or calling it; the components here keep no copy. Rows and tiles get ids
 * and look up the objects themselves, so a list can be shown before its objects are there.
 */
import { type ReactNode, useMemo } from 'react'
import { unawaited } from '#common/failures.ts'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import { PlayShuffleAllHelper } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { ClassicalBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { TitledSwitch } from '#src/ui/controls/setting_switches.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { showFocusDialog } from '#src/ui/focus/focus_dialog.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { searchTab } from '#src/ui/navigation/nav_tabs.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { AlbumBrowserMenu, PlayAllMenu } from '#src/ui/object_menus/play_all_menu.tsx'
import { albumBadgeSetConfigKey } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { AlbumTile } from '#src/ui/objects/albums/album_tile.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { TrackRow, WaitingRow } from '#src/ui/objects/tracks/track_row.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { scrollResponseHeaderCollapseKey } from '#src/ui/pages/headers/page_headers.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import {
  BrowserFilterButtons,
  BrowserHeadingMenuSection,
  type BrowserSortMenu,
} from './browser_menu_section.tsx'
import {
  BaseBrowserPage,
  BrowserBody,
  BrowserRows,
  type EnteredFilters,
  useBrowserPlaceholder,
} from './browser_page.tsx'
import {
  type LibraryBrowserOptions,
  LibraryBrowserPageState,
  type LibraryFilters,
} from './library_browser_page_state.ts'
import type { LibraryBrowserKind } from './library_browsers.ts'
import { forgetRandomSortTooltip, RandomSortTooltip } from './random_sort_tooltip.tsx'
import { TabletClassicalOnlySwitch } from './tablet/tablet_browser_headings.tsx'
import { TabletGridListBrowserView } from './tablet/tablet_browser_views.tsx'
import { TabletCompositionBrowserView } from './tablet/tablet_composition_browser_view.tsx'
import { TabletTrackBrowserView } from './tablet/tablet_track_browser_view.tsx'

/** What the browsers say and show; what they list is in `libraryBrowsers`. */
interface Look {
  pageLabel: string
  icon: IconName
  title: (s: S) => string
  noContent: (s: S) => string
  noMatches: (s: S) => string
  /** On tablets, below the title. */
  subtitle?: (s: S, count: number) => string
  /**
   * The second argument is true on the page of what can be downloaded; the row of albums is the
   * one that heeds it.
   */
  row: (id: string, isOfDownloadables?: boolean) => ReactNode
  /** Tracks and compositions have only rows. */
  tile?: (id: string, size: number) => ReactNode
}

/** Rows of the whole library tell only of downloads that are under way. */
const settledDownloads: ReadonlySet<DownloadStatus | undefined> = new Set([undefined, 'completed', 'failed'])

/**
 * Serves artists and composers alike, as both are stored as objects of type `artist`. The
 * automation id tells their rows apart.
 */
const RowOfArtist = ({ id, automationId }: { id: string; automationId: string }) => (
  <CoreObjectWidget
    type="artist"
    objectId={id}
    fetchOnDemand
    loadingBuilder={() => <WaitingRow />}
    builder={artist => <ArtistRow artist={artist} automationId={automationId} />}
  />
)

function RowOfTrack({ id }: { id: string }) {
  const { isWideScreen } = useAppUiConfiguration()
  // On a phone this is `false`, and spreading `false` adds no props, so the row keeps its own
  // image size there.
  const image = isWideScreen && { imageAreaSize: 63, imagePadding: { paddingEnd: 8 } }
  return (
    <CoreObjectWidget
      type="track"
      objectId={id}
      fetchOnDemand
      loadingBuilder={() => <WaitingRow />}
      builder={() => <TrackRow {...image} trackId={id} />}
    />
  )
}

/**
 * Being a `Record` over the kinds, it doesn't compile until a new kind has its look. What is
 * optional may be left out: albums and tracks have no subtitle, compositions and tracks no tile.
 */
const looks: Record<LibraryBrowserKind, Look> = {
  album: {
    pageLabel: 'Album browser',
    icon: 'album',
    title: s => s.albums,
    noContent: s => s.youHaventAddedAnyAlbumsToYourLibrary,
    noMatches: s => s.noAlbumsMatchTheSelectedFilters,
    // On the page of downloadable albums no status is hidden, since downloads are what that page
    // is about. Elsewhere finished, failed and absent ones are left out.
    row: (id, isOfDownloadables) => (
      <CoreObjectWidget
        type="album"
        objectId={id}
        fetchOnDemand
        loadingBuilder={() => <WaitingRow />}
        builder={album => (
          <AlbumRow
            album={album}
            automationId="album_row"
            hideDownloadStatuses={isOfDownloadables ? undefined : settledDownloads}
          />
        )}
      />
    ),
    tile: (id, size) => (
      <AlbumTile albumId={id} size={size} tileFormat="albumNameAndAttribution" fetchOnDemand />
    ),
  },
  artist: {
    pageLabel: 'Artist browser',
    icon: 'artist',
    title: s => s.artists,
    noContent: s => s.youHaventAddedAnyArtistsToYourLibrary,
    noMatches: s => s.noArtistsMatchTheSelectedFilters,
    subtitle: (s, count) => s.xArtists(count),
    row: id => <RowOfArtist id={id} automationId="artist_row" />,
    tile: (id, size) => <ArtistTile artistId={id} size={size} fetchOnDemand />,
  },
  composer: {
    pageLabel: 'Composer browser',
    icon: 'artist',
    title: s => s.composers,
    noContent: s => s.youHaventAddedAnyComposersToYourLibrary,
    noMatches: s => s.noComposersMatchTheSelectedFilters,
    subtitle: (s, count) => s.xComposers(count),
    row: id => <RowOfArtist id={id} automationId="composer_row" />,
    tile: (id, size) => <ArtistTile artistId={id} size={size} fetchOnDemand />,
  },
  composition: {
    pageLabel: 'Composition browser',
    icon: 'composition',
    title: s => s.compositions,
    noContent: s => s.youHaventAddedAnyCompositionsToYourLibrary,
    noMatches: s => s.noCompositionsMatchTheSelectedFilters,
    subtitle: (s, count) => s.xCompositions(count),
    row: id => (
      <CompositionRow
        compositionId={id}
        automationId="composition_row"
        additionalDetailType="dateAndComposer"
        multilineTitle
      />
    ),
  },
  track: {
    pageLabel: 'Track browser',
    icon: 'track',
    title: s => s.tracks,
    noContent: s => s.youHaventAddedAnyTracksToYourLibrary,
    noMatches: s => s.noTracksMatchTheSelectedFilters,
    row: id => <RowOfTrack id={id} />,
  },
}

export interface LibraryBrowserPageProps extends LibraryBrowserOptions {
  kind: LibraryBrowserKind
  /** Badges that say nothing here, besides that for the library itself. */
  excludedBadges?: ReadonlySet<AlbumBadgeType> | undefined
}

/** Each state of such a page begins with the tag alone. */
const filtersOfTagPage: EnteredFilters<LibraryBrowserPageState, LibraryFilters | undefined> = {
  read: state => state.filters,
  // There may be nothing to restore, and then the state keeps the filters that it was made with.
  restore: (state, filters) => {
    if (filters) state.filters = filters
  },
}

/**
 * Left out on the page of downloadable albums.
 */
const downloadBadges = ['SmartDownloadCompleteAlbumBadge', 'DownloadCompleteAlbumBadge'] as const

/** All albums, artists, composers, compositions or tracks of the library. */
export function LibraryBrowserPage({ kind, excludedBadges, ...options }: LibraryBrowserPageProps) {
  // These two kinds get the classical accent in their background.
  const hasAccent = kind === 'composer' || kind === 'composition'
  // Memoised because the value is inherited by everything below: a new set on each render would
  // look like a change to all who read it. For the same reason `excludedBadges` should be a
  // constant or memoised by the caller.
  const badges = useMemo(() => {
    const downloads = options.downloadablesOnly ? downloadBadges : []
    return {
      excludedBadgeTypes: new Set<AlbumBadgeType>([
        ...(excludedBadges ?? []),
        'LibraryAlbumBadge',
        ...downloads,
      ]),
    }
  }, [excludedBadges, options.downloadablesOnly])
  // The optional props are spread in, so that they are absent, and not present as undefined, when
  // their condition fails. `enteredFilters` goes along when the page was opened for a tag.
  return (
    <BaseBrowserPage
      pageLabel={looks[kind].pageLabel}
      automationIdPrefix={`${kind}browser`}
      createPageState={core => new LibraryBrowserPageState(core, kind, options)}
      isClassical={state => state.requireIsClassical}
      {...(options.initialTagId !== undefined && { enteredFilters: filtersOfTagPage })}
      {...(hasAccent && { createAccent: () => new ClassicalBackgroundAccentContentGenerator() })}
    >
      <Inherited of={albumBadgeSetConfigKey} value={badges}>
        <LibraryBrowser downloadablesOnly={options.downloadablesOnly} />
      </Inherited>
    </BaseBrowserPage>
  )
}

/**
 * Gathers what all layouts share in `rows` and `page`, then picks one. Phones list rows for each
 * kind. Wide screens have a table for tracks, a view of their own for compositions, and a choice
 * of grid or list for the rest.
 */
function LibraryBrowser({ downloadablesOnly }: Pick<LibraryBrowserOptions, 'downloadablesOnly'>) {
  const s = useS()
  const state = usePageState(LibraryBrowserPageState)!
  const { isWideScreen } = useAppUiConfiguration()
  const { kind, ids, requireIsClassical } = state
  const look = looks[kind]
  const play = usePlayAll(state)
  // The focus has counted at least one match. It matters for tracks, whose context menu is
  // withheld until then; for albums it is enough that there is something to play.
  const countsSome = useStateOf(state.focusCubit, ({ queryInfo }) => queryInfo.totalCount > 0)
  const renderRow = (index: number) => {
    // An index beyond the end of the list finds no id and gives no row.
    const id = ids[index]
    return id && look.row(id, downloadablesOnly)
  }
  const rows = {
    itemCount: ids.length,
    renderRow,
    scrollLabelOf: (index: number) => state.scrollLabelOf(index),
  }
  // `useBrowserPlaceholder` is a hook, so this object has to be built before the first return
  // below and on every render, whatever the width.
  const page = {
    title: downloadablesOnly ? s.availableToDownload : look.title(s),
    menuSection: <MenuSection state={state} />,
    onContextMenuPressed: kind !== 'track' || countsSome ? play?.more : undefined,
    placeholder: useBrowserPlaceholder({
      isNotEmpty: state.isNotEmpty,
      hasFilterMatches: state.hasFilterMatches,
      hasCategoryFilterMatches: state.hasCategoryFilterMatches,
      noContent: {
        icon: look.icon,
        description: downloadablesOnly ? s.noItemsToDisplay : look.noContent(s),
        actionLabel: s.findSomeMusic,
        action: () => NavigationConfig.selectTab(searchTab),
      },
      noCategoryFilterMatches: {
        description: look.noMatches(s),
        // Takes back the category filters, after which the list may have something to show again.
        action: () => state.clearCategoryFilters(),
      },
    }),
  }
  if (!isWideScreen) {
    return (
      // Two titles leave no room for growing and shrinking.
      <Inherited of={scrollResponseHeaderCollapseKey} value={downloadablesOnly ? 0 : undefined}>
        <BrowserBody {...page} superTitle={downloadablesOnly ? inCapitals(s.albums) : undefined}>
          <BrowserRows {...rows} rowHeight={64} />
        </BrowserBody>
      </Inherited>
    )
  }
  // The heading of wide screens adds a count, where the look has one, and the switch for classical
  // music. An undefined `requireIsClassical` means that there is no such choice, while `false` is
  // a choice and shows the switch turned off.
  const heading = {
    ...page,
    subtitle: look.subtitle?.(s, ids.length),
    accessories: requireIsClassical !== undefined && (
      <TabletClassicalOnlySwitch
        value={requireIsClassical}
        onChanged={isRequired => {
          state.requireIsClassical = isRequired
        }}
      />
    ),
  }
  // Tracks get `page` and not `heading`, so neither a subtitle nor the classical switch reaches
  // their view. They get `play` as a whole, where the others have just its menu through
  // `onContextMenuPressed`.
  switch (kind) {
    case 'track':
      return <TabletTrackBrowserView {...page} {...rows} play={play} />
    case 'composition':
      return (
        <TabletCompositionBrowserView {...heading} compositionIds={ids} scrollLabelOf={rows.scrollLabelOf} />
      )
    // Albums, artists and composers, the kinds whose look has a tile.
    default:
      return (
        <TabletGridListBrowserView
          {...heading}
          {...rows}
          browserStyle={kind === 'album' ? 'albums' : 'standard'}
          renderTile={(index, size) => look.tile?.(ids[index]!, size)}
        />
      )
  }
}

/** Of albums and tracks, while there are any. */
function usePlayAll(state: LibraryBrowserPageState) {
  const s = useS()
  const core = useCore()
  const context = useViewContext()
  const { kind, ids } = state
  // The hooks above have to run before this return, as the list may be empty on one render and
  // filled on the next. For other kinds the result is undefined, and with it the context menu of
  // their page.
  if (ids.length === 0 || (kind !== 'album' && kind !== 'track')) return undefined
  const play = (shuffle: boolean) => {
    // The request carries the ids that are listed now, in their order, and names them by their
    // kind: 3 albums give `albumIds` with 3 entries, an `itemCount` of 3 and `albums` as the
    // browser.
    const what = kind === 'album' ? { albumIds: ids } : { trackIds: ids }
    const request = { ...what, shuffle, itemType: kind, itemCount: ids.length, playAllBrowser: `${kind}s` }
    // Nobody waits for the playback to start, so the promise is handed over with a label instead
    // of being dropped.
    unawaited(PlayShuffleAllHelper.playAll(core, request), 'playing a browser')
  }
  return {
    play: () => play(false),
    shuffle: () => play(true),
    // Both menus call `play` with the choice of shuffling. The one for albums also gets ids, and
    // those that can be downloaded.
    more: () => {
      if (kind === 'track')
        PlayAllMenu.show(context, { title: s.tracks, itemCount: ids.length, onPlay: play })
      else
        AlbumBrowserMenu.show(context, {
          albumIds: ids,
          downloadableIds: state.downloadableIds,
          onPlay: play,
        })
    },
  }
}

/**
 * The buttons for filters and the sort menu, the same on phones and wide screens. Filters that
 * don't apply are passed as undefined: the focus without a cubit, and downloads while the state
 * doesn't know about them. Favourites and downloads are also told whether there are such items,
 * which sets `isEnabled`.
 */
function MenuSection({ state }: { state: LibraryBrowserPageState }) {
  const context = useViewContext()
  const { focusCubit } = state
  return (
    <BrowserHeadingMenuSection
      sort={useSortMenu(state)}
      wrapSortButton={
        state.kind === 'album' ? button => <RandomSortTooltip>{button}</RandomSortTooltip> : undefined
      }
      leading={
        <BrowserFilterButtons
          focus={
            focusCubit && {
              cubit: focusCubit,
              // The dialog works on the cubit itself; the list follows when the dialog calls back
              // and the state applies the focus.
              onPressed: () => showFocusDialog(context, focusCubit, () => state.applyFocus()),
            }
          }
          favorites={{
            isActive: state.requireIsFavorite,
            isEnabled: state.hasFavoriteItems,
            onChanged: isActive => {
              state.requireIsFavorite = isActive
            },
          }}
          tags={{
            selected: state.tagFilter,
            onChanged: tags => {
              state.tagFilter = tags
            },
          }}
          downloads={
            state.knowsDownloads
              ? {
                  isActive: state.requireIsDownloaded,
                  isEnabled: state.hasDownloadedItems,
                  onChanged: isActive => {
                    state.requireIsDownloaded = isActive
                  },
                }
              : undefined
          }
        />
      }
    />
  )
}

/**
 * Translates between the state's sorts and the identifiers that a menu deals in. `identifierOf`
 * makes them for the items and for the selected one alike, so that the two can be compared.
 */
function useSortMenu(state: LibraryBrowserPageState): BrowserSortMenu {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const { sort, sorts, sortIsAscending, requireIsClassical } = state
  const selected = sort ? state.identifierOf(sort) : ''
  // A random order has no up or down, so the same shuffle sign replaces both arrows. For other
  // sorts it is undefined.
  const arrow = sort?.isRandom ? <ShuffleArrow /> : undefined
  return {
    items: sorts.map(each => ({ identifier: state.identifierOf(each), title: s[each.title] })),
    customItems:
      requireIsClassical === undefined || isWideScreen
        ? []
        : [
            {
              identifier: 'ClassicalOnly_Toggle',
              item: <ClassicalOnly state={state} />,
              // Phones have the classical switch in this menu, as their heading has no place for
              // accessories. Choosing the item turns round the value from the last render, while
              // the switch inside it passes on the value that it is given; both end in the same
              // setter.
              onChosen: () => {
                state.requireIsClassical = !requireIsClassical
              },
            },
          ],
    selected,
    isAscending: sortIsAscending,
    // The hint about random sorting has served its purpose once any sort of albums is chosen. Then
    // either the direction is turned or the state sorts by the identifier; on phones a repeated
    // choice goes to `sortBy` too.
    onSortChosen: identifier => {
      if (state.kind === 'album') forgetRandomSortTooltip()
      // There the list of tracks is turned round by the sort that it has already.
      if (identifier === selected && state.kind === 'track' && isWideScreen)
        state.sortIsAscending = !sortIsAscending
      else state.sortBy(identifier)
    },
    onDirectionChosen: isAscending => {
      state.sortIsAscending = isAscending
    },
    upArrow: arrow,
    downArrow: arrow,
    ...(state.kind === 'track' && isWideScreen && { constraints: { minWidth: 200 } }),
  }
}

/**
 * A component of its own, because the colour comes from a hook and the arrow is needed for random
 * sorts alone.
 */
const ShuffleArrow = () => <Icon name="shuffle" size={16} style={{ color: useThemeColor(colorIds.action) }} />

/**
 * The item for the sort menu on phones. It is offered when `requireIsClassical` is defined, so the
 * fallback to `false` is there for the type of the switch's value.
 */
const ClassicalOnly = ({ state }: { state: LibraryBrowserPageState }) => (
  <TitledSwitch
    automationId={`${state.kind}browser_classical_only`}
    title={useS().classicalOnly}
    leading={
      <View style={{ paddingVertical: 16, paddingEnd: 16 }}>
        <TarnImage
          image="classical"
          style={{ width: 16, height: 16, color: useThemeColor(colorIds.dimmedIcon) }}
        />
      </View>
    }
    value={state.requireIsClassical ?? false}
    valueChangeHandler={isRequired => {
      state.requireIsClassical = isRequired
    }}
  />
)
