import { PrimaryPopUpMenuButton } from '#src/design_system/controls/popup_menus.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GenreTile } from '#src/ui/objects/genre_tile.tsx'
import { BasePage, usePageState } from '#src/ui/pages/base_page.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/scaffold/page_headers.tsx'
import { usePageMargins } from '#src/ui/scaffold/page_margin.tsx'
import { TileGrid } from '#src/ui/scaffold/tile_grid.tsx'
import { View } from '#toolkit/views/basic.ts'
import { GenreBrowserPageState, type GenreBrowserSort } from './genre_browser_page_state.ts'

/** The genres of the library. */
export const GenreBrowserPage = () => (
  <BasePage pageLabel="Genre Browser" createPageState={core => new GenreBrowserPageState(core)}>
    {() => <GenreBrowser />}
  </BasePage>
)

const GenreBrowser = () => (
  <StandardScrollViewPageBody
    header={
      <StandardAppBarHeaderSliver
        title={useS().genres}
        bottom={<SortButton />}
        expandedHeight={100}
        collapsedHeight={80}
        automationIdPrefix="genre_browser"
      />
    }
  >
    <Genres />
  </StandardScrollViewPageBody>
)

function Genres() {
  const { genres } = usePageState(GenreBrowserPageState)!
  const { start, end } = usePageMargins()
  return (
    <View style={{ paddingStart: start, paddingEnd: end }}>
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
  )
}

function SortButton() {
  const s = useS()
  const state = usePageState(GenreBrowserPageState)!
  const { start, end } = usePageMargins()
  const isByCount = state.sort === 'GenreBrowserSort.albumCount'
  return (
    <View style={{ paddingStart: start, paddingEnd: end }}>
      <PrimaryPopUpMenuButton
        automationId="genre_browser_sort"
        title={s.sortBy.toLocaleUpperCase()}
        selectedTitle={isByCount ? s.byNumberOfAlbums : s.byName}
        selectedItemIdentifier={state.sort}
        menuItems={[
          { identifier: 'GenreBrowserSort.albumCount', title: s.numberOfAlbums },
          { identifier: 'GenreBrowserSort.name', title: s.name },
        ]}
        choiceHandler={identifier => {
          state.sort = identifier as GenreBrowserSort
          return identifier
        }}
        sorting={{
          sortOrientation: state.sortIsAscending ? 'up' : 'down',
          sortChangeHandler: orientation => {
            state.sortIsAscending = orientation === 'up'
            return orientation
          },
        }}
      />
    </View>
  )
}
