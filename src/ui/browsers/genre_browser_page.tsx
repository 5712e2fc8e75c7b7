/*
 * Shows the genres of the library as tiles, with a button that changes their order. The page makes
 * a `GenreBrowserPageState`, and the components below it read that state and the frame of the
 * browser from their surroundings instead of getting them as props. Wide screens get a mosaic
 * under a tablet heading, others a grid under a header that collapses. The button writes to the
 * state, which sorts anew and notifies its listeners.
 */
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { GenreTile } from '#src/ui/objects/discoveries/genre_tile.tsx'
import { TabletGenreMosaic } from '#src/ui/objects/discoveries/genre_tile_grid.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { TileGrid } from '#src/ui/sections/tile_grid.tsx'
import { View } from '#toolkit/views/basic.ts'
import { BaseBrowserPage, useBrowserFrame } from './browser_page.tsx'
import { GenreBrowserPageState, type GenreBrowserSort } from './genre_browser_page_state.ts'
import { TabletBrowserHeading } from './tablet/tablet_browser_headings.tsx'
import { TabletBrowserScrollView } from './tablet/tablet_browser_views.tsx'

/** The genres of the library. */
export const GenreBrowserPage = () => (
  <BaseBrowserPage
    pageLabel="Genre Browser"
    automationIdPrefix="genre_browser"
    createPageState={core => new GenreBrowserPageState(core)}
  >
    <GenreBrowser />
  </BaseBrowserPage>
)

/**
 * The hooks stand above the branch on the width, since React needs them in the same order on every
 * render, also when a window is resized across the limit.
 */
function GenreBrowser() {
  const s = useS()
  const { scroller, automationIdPrefix } = useBrowserFrame()
  const { genres } = usePageState(GenreBrowserPageState)!
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  if (isWideScreen) {
    return (
      <TabletBrowserScrollView
        heading={
          <TabletBrowserHeading
            title={s.genres}
            subtitle={s.xGenres(genres.length)}
            menuSection={<SortButton />}
            hasFilterField={false}
          />
        }
      >
        <TabletGenreMosaic genres={genres} />
      </TabletBrowserScrollView>
    )
  }
  // The tiles are square: the smaller side of a cell is used for both, so a cell of 120 by 110
  // holds a tile of 110 by 110.
  return (
    <StandardScrollViewPageBody
      controller={scroller}
      header={
        <StandardAppBarHeaderSliver
          title={s.genres}
          bottom={
            <View style={padding}>
              <SortButton />
            </View>
          }
          expandedHeight={100}
          collapsedHeight={80}
          automationIdPrefix={automationIdPrefix}
        />
      }
    >
      <View style={padding}>
        <TileGrid
          itemCount={genres.length}
          childAspectRatio={1}
          itemBuilder={(index, { width, height }) => (
            <GenreTile
              genre={genres[index]!}
              width={Math.min(width, height)}
              height={Math.min(width, height)}
            />
          )}
        />
      </View>
    </StandardScrollViewPageBody>
  )
}

/**
 * Used in both layouts, so what it needs comes from the frame and the page state, not from props.
 */
function SortButton() {
  const s = useS()
  const { id, scroller } = useBrowserFrame()
  const state = usePageState(GenreBrowserPageState)!
  const isByCount = state.sort === 'GenreBrowserSort.albumCount'
  return (
    <PrimaryPopUpMenuButton
      automationId={id('sort')}
      title={inCapitals(s.sortBy)}
      selectedTitle={isByCount ? s.byNumberOfAlbums : s.byName}
      selectedItemIdentifier={state.sort}
      menuItems={[
        { identifier: 'GenreBrowserSort.albumCount', title: s.numberOfAlbums },
        { identifier: 'GenreBrowserSort.name', title: s.name },
      ]}
      choiceHandler={identifier => {
        // The setter also gives the new sort its usual direction, so the arrow may turn along with
        // the choice: number of albums begins downwards, name upwards.
        state.sort = identifier as GenreBrowserSort
        // The order has changed under the reader, so the old offset would point at unrelated
        // genres.
        scroller.jumpTo(0)
        return identifier
      }}
      sorting={{
        sortOrientation: state.sortIsAscending ? 'up' : 'down',
        // Turns the direction round without touching the sort; `up` stands for ascending, as in
        // `sortOrientation` above.
        sortChangeHandler: orientation => {
          state.sortIsAscending = orientation === 'up'
          scroller.jumpTo(0)
          return orientation
        },
      }}
    />
  )
}
