/*
 * Puts together the section on downloads: the flow state, the summaries, tables of what is
 * recorded and stored, and buttons that make two prompts appear again. The first two keep
 * themselves up to date, while the tables are read when the section opens. For these, records and
 * files are fetched side by side through `askApart` and `callApart`, and the playlist names are
 * added here afterwards.
 */
import { reportFailure } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { callApart } from '#platform/threads/call_apart.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { PanelButton } from '../panel_button.tsx'
import { Heading } from '../read_out.tsx'
import { askApart } from '../stores/ask_apart.ts'
import { DownloadsSummary } from './downloads_summary.tsx'
import { FlowStateInfo } from './flow_state_info.tsx'
import { unpackedRows } from './packed_rows.ts'
import { type ListedItem, listDownloads, listFiles } from './stored_downloads.ts'
import { Table } from './table.tsx'

/** What the phone downloads, and what it has. */
export const DownloadsInfo = ({ core }: { core: Core }) => (
  <View style={{ gap: 12 }}>
    <FlowStateInfo downloads={core.downloadManager} />
    <DownloadsSummary store={core.store} />
    <Listed core={core} />
    <PromptResets />
  </View>
)

async function readTables({ store, mediaDirectory, playlistManager }: Core) {
  // The files are worth seeing also when the records can't be read.
  const nothing = (error: unknown) => {
    // A store that has been closed in the meantime is reason enough for the query to fail, so only
    // failures on an open store are reported.
    if (!store.isClosed) reportFailure(error, 'listing the downloads')
    // Has the shape of a real result, so the steps below need no case of their own for a failure.
    return { items: [], tracks: '' }
  }
  // The catch belongs to the first read alone and has to sit inside `all`: a rejection that got
  // through would discard the files as well.
  const [{ items, tracks }, files] = await Promise.all([
    askApart(store, listDownloads).catch(nothing),
    callApart(listFiles, mediaDirectory),
  ])
  // A playlist goes by the name its manager has now, anything else by the title that came with the
  // record. Either can be undefined.
  const nameOf = ({ objectType, objectId, title }: ListedItem) =>
    objectType === 'playlist' ? playlistManager.getPlaylist(objectId)?.name : title
  const itemRows = items.flatMap(item => {
    const name = nameOf(item)
    const { objectType, objectId, requestContext = '', status } = item
    // An item without a name gets no row: `flatMap` drops the empty array, so the count below is
    // that of the rows that remain.
    return name === undefined ? [] : [[name, objectType, objectId, requestContext, status]]
  })
  // All three have the same shape, a count and a function that gives the row at an index, so one
  // `Table` serves them all. For the items, the index must be below the count.
  return {
    items: { count: itemRows.length, at: (index: number) => itemRows[index]! },
    tracks: unpackedRows(tracks),
    files: unpackedRows(files),
  }
}

/**
 * The order of the columns has to match that of the cells: for the items name, type, id, request
 * context and status, as `readTables` lines them up.
 */
const columns = {
  items: [
    ['Item name', 25],
    ['Item type', 15],
    ['Item id', 27],
    ['Req. Type', 13],
    ['Status', 20],
  ],
  tracks: [
    ['Track title', 1],
    ['Referenced by', 1],
    ['Track id', 1],
  ],
  files: [
    ['File path', 3],
    ['File size', 1],
  ],
} as const

/** As it was when the section was opened. */
function Listed({ core }: { core: Core }) {
  // Nothing is drawn before the result is there, so "no downloads yet" doesn't flash up during the
  // reading.
  const tables = usePromised(() => readTables(core), undefined)
  if (!tables) return null
  const { items, tracks, files } = tables
  // One filled table is enough to show all three. Files that no record mentions are thus still
  // seen.
  const hasAny = [items, tracks, files].some(({ count }) => count > 0)
  return (
    <>
      <Heading>Downloaded Items</Heading>
      {hasAny ? (
        <>
          <Table columns={columns.items} rows={items} />
          <Heading>Downloaded Tracks</Heading>
          <Table columns={columns.tracks} rows={tracks} />
          <Heading>Downloaded Files</Heading>
          <Table columns={columns.files} rows={files} isRuled />
        </>
      ) : (
        <Text style={{ textAlign: 'center' }}>no downloads yet</Text>
      )}
    </>
  )
}

function PromptResets() {
  // The flags are written straight to the preferences. Nothing on this screen depends on them, so
  // no state is set and nothing is drawn anew.
  const { downloadPromptPreferences, smartDownloadPreferences } = di.get(PreferencesManager)
  const resetRequirement = () => {
    downloadPromptPreferences.showMarginalBackgroundDownloadsSupportPrompt = true
  }
  const resetStatus = () => {
    smartDownloadPreferences.showSmartDownloadsRequirementPrompt = true
  }
  return (
    <View style={{ alignItems: 'center', gap: 8 }}>
      <Heading>Prompt Display Refrain Reset</Heading>
      <PanelButton onTap={resetRequirement}>Reset download requirement 'show again' flag</PanelButton>
      <PanelButton onTap={resetStatus}>Reset Smart Downloads status prompt 'show again' flag</PanelButton>
    </View>
  )
}
