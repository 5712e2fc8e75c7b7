/*
 * Writes out the state of the download manager as lines of text in a block that scrolls sideways.
 * The size of the disk and the threshold for scarce space are asked for through promises, while
 * everything else is read from the manager whenever the lines are polled. That way the text keeps
 * up without a subscription to the manager.
 */
import { FileSize } from '#common/file_size.ts'
import type { DownloadFlowQueueState } from '#src/downloads/download_flow_state.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import { leastSmartDownloadSpace } from '#src/downloads/smart/smart_download_space.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Heading, ReadOut, usePolled } from '../read_out.tsx'

/**
 * Only what is read synchronously while the lines are built. The figures that need a promise come
 * in as separate arguments.
 */
type Followed = Pick<
  DownloadManager,
  'availableDownloadStorageSpace' | 'flowState' | 'freeDiskSpaceNotifier' | 'storageBufferSizeBytes'
>

/**
 * The indented lines belong to the name above them. The extra spaces after the first label make up
 * for the longer second one, so that both numbers begin in the same column.
 */
const queueLines = (name: string, { queueSize, ongoingSize }: DownloadFlowQueueState) => [
  name,
  `    Queue size:   ${queueSize}`,
  `    Ongoing size: ${ongoingSize}`,
]

/** `totalBytes` and `scarceBytes`, with less than which users are warned, are the disk's. */
function flowStateLines(downloads: Followed, totalBytes: number, scarceBytes: number): string[] {
  // The zones meet without a gap: with 5 GB kept and 6.4 GB scarce, red goes up to 5 GB, yellow
  // from there to 11.4 GB, and green begins at 11.4 GB.
  const { flowState, storageBufferSizeBytes: kept } = downloads
  // May be missing, in which case each of the three lines about it says "null".
  const { connection } = flowState
  const size = (bytes: number) => FileSize.getReadableSize(bytes)
  return [
    `Is paused: ${flowState.paused}`,
    'Connection',
    `  > State: ${connection?.state ?? 'null'}`,
    `  > Base URL: ${connection?.baseUrl ?? 'null'}`,
    `  > Connectivity: ${connection?.connectivityResult ?? 'null'}`,
    'Storage:',
    `  > Disk size: ${size(totalBytes)}`,
    `  > Free disk size: ${size(downloads.freeDiskSpaceNotifier.value ?? 0)}`,
    `  > Min storage threshold: ${size(kept)}`,
    `  > Available space needed to enable Smart Downloads: ${size(leastSmartDownloadSpace)}`,
    `  > Red zone: 0B -> ${size(kept)}`,
    `  > Yellow  zone: ${size(kept)} -> ${size(kept + scarceBytes)}`,
    `  > Green zone: ${size(kept + scarceBytes)} and up`,
    `  > Available download space (free – min): ${size(downloads.availableDownloadStorageSpace)}`,
    `Thermal status: ${flowState.thermalStatus}`,
    ...queueLines('Create download entity queue', flowState.entityStage),
    ...queueLines('Download queue', flowState.downloadStage),
    ...queueLines('Cache details page queue', flowState.detailsPageStage),
    ...queueLines('Cache image queue', flowState.imageStage),
    `Items pending image cache: ${flowState.pendingImages}`,
  ]
}

/** What the worker is doing, and how much room it has. */
export function FlowStateInfo({ downloads }: { downloads: DownloadManager }) {
  // Both count as 0 until the two answers are in. Up to then the yellow zone has no width, as it
  // begins and ends at the space that is kept.
  const [totalBytes, scarceBytes] = usePromised(
    () => Promise.all([downloads.storage.totalBytes(), downloads.yellowZoneThreshold()]),
    undefined,
  ) ?? [0, 0]
  // The function is made anew with each render and so takes in both figures once they are known.
  const lines = usePolled(() => flowStateLines(downloads, totalBytes, scarceBytes))
  return (
    <View>
      <Heading>Download Flow State</Heading>
      <ScrollView horizontal accessibilityLabel="Download flow state">
        <ReadOut lines={lines} />
      </ScrollView>
    </View>
  )
}
