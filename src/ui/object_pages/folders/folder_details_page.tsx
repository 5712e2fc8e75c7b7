/*
 * Shows one folder as three runs of rows in a single browser: subfolders, tracks, then other
 * files. FolderDetailsPageState holds the lists and keeps them sorted and filtered, and the
 * components here read from it on render. Choices in the menu section go back through the setters
 * of the state, which change the stored preferences and sort again what has already been loaded.
 * Changes made through the folder menu or the play state controls call reload instead, as they may
 * alter what the server would answer.
 */
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { FolderData, FolderItem } from '#src/records/folder_records.ts'
import { BrowserHeadingMenuSection } from '#src/ui/browsers/browser_menu_section.tsx'
import {
  BaseBrowserPage,
  BrowserBody,
  BrowserRows,
  useBrowserPlaceholder,
} from '#src/ui/browsers/browser_page.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { FolderManagementMenu } from '#src/ui/object_menus/folder_management_menu.tsx'
import { TrackFileRow } from '#src/ui/objects/folders/file_rows.tsx'
import { FolderDetailsPlayStateControls } from '#src/ui/objects/folders/folder_details_play_state_controls.tsx'
import { FolderItemRow } from '#src/ui/objects/folders/folder_rows.tsx'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import {
  FolderDetailsPageState,
  type FolderTrackSort,
  folderTrackSorts,
  identifierOfSort,
} from './folder_details_page_state.ts'

/** One folder of the server's storage. */
export const FolderDetailsPage = ({ location }: { location: FolderContentLocation }) => (
  <BaseBrowserPage
    pageLabel="Folder details browser"
    automationIdPrefix="folder_details"
    createPageState={core => new FolderDetailsPageState(core, location)}
    // It may have been sorted another way in a folder above this page.
    onReturn={state => state.rebuild()}
    loadingIndicatorDelay={0}
  >
    <FolderDetails />
  </BaseBrowserPage>
)

/**
 * Used for the folders and for the other items, which have the same kind of record. Tracks come as
 * bare ids and so have a renderer of their own.
 */
const rowsOf = (entries: readonly FolderItem[]) => ({
  itemCount: entries.length,
  // The key is the path and not the index, so a row stays with its entry when another sort moves
  // it. The index must be below itemCount, or the entry is undefined.
  renderRow: (index: number) => (
    <FolderItemRow key={entries[index]!.contentLocation.relativePath} entry={entries[index]!} />
  ),
})

/**
 * Shared by all three runs of rows, so that they look like one list.
 */
const rowSize = { rowHeight: 90, spacing: 16 }

function FolderDetails() {
  const s = useS()
  const context = useViewContext()
  // Never undefined here, because this is rendered inside the BaseBrowserPage that creates the
  // state.
  const state = usePageState(FolderDetailsPageState)!
  const { currentFolder, folders, textFilter, trackIds, otherItems, tracksExtraInfo } = state
  // The two flags tell two kinds of nothing apart. With a filter that finds nothing, isNotEmpty
  // stays true and hasFilterMatches is false; without a filter both are false, and the folder
  // counts as gone.
  const placeholder = useBrowserPlaceholder({
    isNotEmpty: state.isNotEmpty,
    hasFilterMatches: state.hasFilterMatches,
    noContent: { icon: 'folder', description: s.thisFolderIsNoLongerAvailable },
  })
  return (
    <BrowserBody
      title={currentFolder?.pathName ?? ''}
      onContextMenuPressed={
        currentFolder &&
        (() =>
          FolderManagementMenu.show(context, currentFolder, { textFilter, onChanged: () => state.reload() }))
      }
      menuSection={<MenuSection state={state} />}
      placeholder={placeholder}
    >
      <BrowserRows {...rowSize} {...rowsOf(folders)} />
      <BrowserRows
        {...rowSize}
        itemCount={trackIds.length}
        renderRow={index => {
          // Tracks without extra information get undefined for it.
          const trackId = trackIds[index]!
          return <TrackFileRow key={trackId} trackId={trackId} extraInfo={tracksExtraInfo[trackId]} />
        }}
      />
      <BrowserRows {...rowSize} {...rowsOf(otherItems)} />
    </BrowserBody>
  )
}

/**
 * The type demands a title for each sort, so one added to folderTrackSorts won't compile until it
 * is named here. Titles are functions because the language is known only on render. The order of
 * the keys is the order in the menu.
 */
const sortTitles: Readonly<Record<FolderTrackSort, (s: S) => string>> = {
  name: s => s.name,
  length: s => s.length,
  albumArtist: s => s.albumArtist,
  album: s => s.album,
  format: s => s.format,
  releaseDate: s => s.releaseDate,
  dateAdded: s => s.dateAdded,
  dateModified: s => s.dateModified,
  size: s => s.size,
  mostPlayed: s => s.plays,
  lastPlayed: s => s.lastPlayed,
}
const sorts = Object.keys(sortTitles) as FolderTrackSort[]

/**
 * The heading above the rows: play state controls for a real folder, then the counts and the sort
 * menu between two separators.
 */
function MenuSection({ state }: { state: FolderDetailsPageState }) {
  const s = useS()
  const { currentFolder, location, textFilter, sort, sortIsAscending } = state
  const { start, end } = usePageMargins()
  // Negative margins undo those of the page, so the separators reach both edges: a start margin of
  // 24 gives a marginStart of -24.
  const edgeToEdge = { marginStart: -start, marginEnd: -end }
  // Only an entry of type 'folder' is taken to carry FolderData. For others, and before the server
  // has told of the folder, this is undefined and the controls are left out.
  const folder = currentFolder?.type === 'folder' ? (currentFolder.item as FolderData | undefined) : undefined
  return (
    <View style={{ paddingTop: 12 }}>
      {folder && (
        <FolderDetailsPlayStateControls
          folder={folder}
          contentLocation={location}
          textFilter={textFilter}
          sortKey={folderTrackSorts[sort]}
          sortOrder={sortIsAscending ? 'asc' : 'desc'}
          onChanged={() => state.reload()}
        />
      )}
      <StandardSeparator style={[edgeToEdge, { marginTop: 16 }]} />
      <BrowserHeadingMenuSection
        leading={<Counts state={state} />}
        sort={{
          items: sorts.map(item => ({ identifier: identifierOfSort(item), title: sortTitles[item](s) })),
          selected: identifierOfSort(sort),
          isAscending: sortIsAscending,
          // The menu knows sorts by their stored identifiers, such as
          // 'FolderDetailsTrackSort.size', which is turned back into 'size' here. An identifier
          // that matches none keeps the current sort.
          onSortChosen: identifier => {
            state.sort = sorts.find(item => identifierOfSort(item) === identifier) ?? sort
          },
          // No request is needed: the tracks of every sort come with the page, and the setter
          // rebuilds the lists from them.
          onDirectionChosen: isAscending => {
            state.sortIsAscending = isAscending
          },
        }}
      />
      <StandardSeparator style={edgeToEdge} />
    </View>
  )
}

/** "2 folders · 12 files" */
function Counts({ state: { folders, trackIds, otherItems } }: { state: FolderDetailsPageState }) {
  const s = useS()
  // Tracks and other items are both files to the user, though they are listed apart.
  const fileCount = trackIds.length + otherItems.length
  // A count of zero becomes false and is dropped below, so 2 folders without files read "2
  // folders", with no dot. With neither, the text is empty.
  const counts = [folders.length > 0 && s.xFolders(folders.length), fileCount > 0 && s.xFiles(fileCount)]
  // It is also the key of the text element, so a changed count makes a new element for the
  // switcher to fade to.
  const text = counts.filter(Boolean).join(' · ')
  return (
    <CrossFadeSwitcher rate="slow">
      <BodyText key={text} bodyTextType="bodyText3" colorId={colorIds.objectIcon}>
        {text}
      </BodyText>
    </CrossFadeSwitcher>
  )
}
