/*
 * Shows the state of the stored recents as headed lines of text that are read again at an
 * interval, with buttons to sync and to copy a full snapshot. The lines are made from the store,
 * the recent manager and the connection in one pass, and the view only lays them out by heading.
 * The snapshot is built separately, when its button is tapped.
 */
import { localDateText } from '#common/date_text.ts'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { View } from '#toolkit/views/basic.ts'
import { ageText } from '../age_text.ts'
import { copyText, useDeeds } from '../deeds.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { Heading, ReadOut, usePolled } from '../read_out.tsx'
import { SyncButton } from '../sync_button.tsx'
import { countEach, type RecentEntry, recentEntryOf } from './recent_entry.ts'
import { recentsSnapshot } from './recents_snapshot.ts'

const refreshInterval = 2000
/** Of which the types are counted. */
const countedRows = 500

/**
 * A missing or empty text leaves out the last part. An unreadable recent still gets its line, with
 * `<unknown>` as its object type.
 */
function newestText({ time, type, objectType, recentId, recent }: RecentEntry): string {
  const date = localDateText(new Date(time)).slice(0, 19)
  const label = recent?.text ? [`"${recent.text}"`] : []
  return [`${date} (${ageText(time)} ago)`, type, objectType ?? '<unknown>', recentId, ...label].join(' · ')
}

type ListedCore = Pick<Core, 'connectivity' | 'isSyncInProgress' | 'recentManager' | 'store'>

/** Each with its heading. */
function recentsLines({ connectivity, isSyncInProgress, recentManager, store }: ListedCore) {
  const stored = store.box(RecentData)
  // Serves both the newest row and the type counts. The limit bounds the work of each poll: with
  // 1200 rows stored, the total says 1200 while the counts add up to 500 at most.
  const newest = stored.query({}, { orderBy: { time: 'descending' }, limit: countedRows })
  // Undefined when nothing is stored, and then the line for the newest is left out.
  const first = newest.findFirst()
  const counts = countEach(newest.values('type'))
  // A type that isn't among the counted rows has no entry, and is shown as 0.
  const countOf = (type: string) => counts.get(type) ?? 0
  return {
    State: [
      `pending recents: ${recentManager.pendingRecentsCountForDebug}`,
      `pending deletes: ${recentManager.pendingDeletesCountForDebug}`,
      `isSyncInProgress: ${isSyncInProgress}`,
      `connection: ${connectivity.isOnline ? 'online' : 'offline'}`,
    ],
    Database: [
      `total rows: ${stored.count()}`,
      ...(first ? [`newest: ${newestText(recentEntryOf(first))}`] : []),
    ],
    Types: [
      `play: ${countOf('play')}  radio: ${countOf('radio')}  add: ${countOf('add_to_library')}  search: ${countOf('search')}`,
    ],
  }
}

/** How what was played, searched for and added is kept, and what of it the server hasn't heard of. */
export function RecentsInfo({ core }: { core: Core }) {
  const act = useDeeds()
  // The text it returns is the message for the deed, so it is returned only after the copying has
  // succeeded.
  const copy = async () => {
    await copyText(await recentsSnapshot(core))
    return 'Recents snapshot copied'
  }
  const sections = usePolled(() => recentsLines(core), refreshInterval)
  return (
    <View style={{ gap: 12 }}>
      {Object.entries(sections).map(([title, lines]) => (
        <View key={title}>
          <Heading>{title}</Heading>
          <ReadOut lines={lines} />
        </View>
      ))}
      <View>
        <Heading>Actions</Heading>
        <ButtonRow>
          <SyncButton core={core} />
          <PanelButton onTap={() => unawaited(act('Copy', copy), 'copying the recents')}>
            Copy Snapshot
          </PanelButton>
        </ButtonRow>
      </View>
    </View>
  )
}
