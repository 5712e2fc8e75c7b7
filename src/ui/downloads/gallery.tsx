/*
 * Builds two gallery pages, for downloads and for smart downloads, out of the real widgets and
 * made-up data. Sample classes stand in for the download manager and its smart downloads; they
 * notify their listeners as state changes, so pausing and moving the budget work on the page.
 * While the module loads, two cores are made, and the sample albums go into one of them and their
 * download facts into a map that all sample managers share. The pages then put the widgets under
 * the core whose state they are to show.
 */
import { useEffect } from 'react'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import type { DownloadManagerState } from '#src/downloads/download_manager_state.ts'
import type { DownloadableCacheEntry } from '#src/downloads/status/download_data_cache.ts'
import type { Album } from '#src/library/objects/album.ts'
import { albumMetadata, type noDownloads } from '#src/library/objects/testing/test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { QualitySection } from '#src/ui/settings/smart_downloads/quality_section.tsx'
import { SmartDownloadMaxContentSizeSlider } from '#src/ui/settings/smart_downloads/smart_download_max_content_size_slider.tsx'
import { SmartDownloadsAlbumCollage } from '#src/ui/settings/smart_downloads/smart_downloads_album_collage.tsx'
import {
  SmartDownloadsInteractiveActivityIcon,
  SmartDownloadsPauseControlIcon,
} from '#src/ui/settings/smart_downloads/smart_downloads_icons.tsx'
import { SmartDownloadsPlayableItemSummary } from '#src/ui/settings/smart_downloads/smart_downloads_playable_item_summary.tsx'
import { StatusSection } from '#src/ui/settings/smart_downloads/status_section.tsx'
import { StorageSection } from '#src/ui/settings/smart_downloads/storage_section.tsx'
import { StorageDiagram } from '#src/ui/settings/storage_diagram.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { DownloadManagerStatus } from './download_manager_status.tsx'
import { DownloadableItemHeaderRow } from './downloadable_item_header_row.tsx'

const gibibyte = 2 ** 30
/**
 * Undefined stands for an album that was never downloaded; it gets a row but no entry in the
 * cache.
 */
const statuses: readonly (DownloadStatus | undefined)[] = [
  undefined,
  'enqueued',
  'paused',
  'inProgress',
  'waitingToConvert',
  'failed',
  'completed',
]

/**
 * The facts are the same whatever the status, so a completed entry also has a progress of 0.4 and
 * 3 finished tracks.
 */
const entryOf = (downloadStatus: DownloadStatus, type: 'manual' | 'smart'): DownloadableCacheEntry => ({
  downloadStatus,
  requestContextType: type,
  formatInfo: undefined,
  downloadedSize: 72 * 2 ** 20,
  tracksFinishedDownloadingCount: 3,
  downloadedDate: undefined,
  downloadProgress: 0.4,
  downloadQualityLevel: 'lossyHigh',
})

/** Goes on, pauses and takes another budget, as the real one does. */
class SampleSmartDownloads extends ChangeNotifier {
  effectiveState: 'active' | 'paused' = 'active'
  maxTotalContentSize = 30 * gibibyte

  setPauseState(isPaused: boolean) {
    this.effectiveState = isPaused ? 'paused' : 'active'
    this.notifyListeners()
  }
  setMaxTotalContentSize(bytes: number) {
    this.maxTotalContentSize = bytes
    this.notifyListeners()
  }
  requestUpdate = async () => 'noUpdatesExist'
  /**
   * Fixed figures, not worked out from the budget: moving the slider changes maxTotalContentSize
   * and leaves these alone.
   */
  space = {
    totalStorageCapacity: async () => 119_185_342_464,
    potentialAvailableStorageCapacity: async () => 20 * gibibyte,
    consumedStorageCapacity: async () => 9 * gibibyte,
    validateOperationalStorageCapacityRequirements: async () => true,
  }
}

/**
 * Five manual downloads, two of them done and none smart, so the progress bar counts 2 of 5.
 */
const session = {
  totalCount: 5,
  progress: 0.5,
  pendingCountsByType: { manual: 3, smart: 0 },
  completedCountsByType: { manual: 2, smart: 0 },
}
/**
 * Keyed by the ids of idOf and filled by the loop below; the caches look in it at each call, so
 * they may be made before it is filled.
 */
const entries = new Map<string, DownloadableCacheEntry>()

class SampleDownloads extends ChangeNotifier {
  /**
   * The widgets expect a notifier that also has methods or a session, so a plain ChangeNotifier
   * gets them attached. This one never notifies by itself, as the entries stay as they are.
   */
  readonly downloadDataCache = Object.assign(new ChangeNotifier(), {
    getKeyCachedData: (id: string) => entries.get(id),
    requestNotifyDownloadStatus: () => {},
  })
  readonly smartDownloads = new SampleSmartDownloads()
  readonly freeDiskSpaceNotifier = new ValueNotifier(40 * gibibyte)
  readonly stateNotifier: ValueNotifier<DownloadManagerState>
  readonly progressNotifier = Object.assign(new ChangeNotifier(), { session })
  readonly mediaMove = new ValueNotifier(undefined)
  readonly storageBufferSizeBytes = 5 * gibibyte
  /**
   * Available and with no other card to offer, so even an outOfStorage state would show the plain
   * line and not the block with the button.
   */
  readonly storage = {
    path: '/nowhere',
    target: undefined,
    isAvailable: true,
    sdCards: async () => [],
    otherCardWithSpace: () => undefined,
    freeBytes: async () => 40 * gibibyte,
    totalBytes: async () => 128 * gibibyte,
  }
  isPaused = false

  constructor(state: DownloadManagerState) {
    super()
    // Smart downloads are active in the operational state alone. Were they active beside a running
    // session, manualCountsIn would return undefined and the progress bar would stay empty.
    this.smartDownloads.setPauseState(state !== 'operational')
    this.stateNotifier = new ValueNotifier(state)
  }

  /**
   * Flips isPaused and notifies, which is what the progress bar follows; the state in
   * stateNotifier stays the same.
   */
  async pauseDownloads() {
    this.isPaused = true
    this.notifyListeners()
  }
  async resumeDownloads() {
    this.isPaused = false
    this.notifyListeners()
  }
  /**
   * Indexes 0 to 9 are albums, 10 and 11 playlists: ten of one and two of the other for the
   * summary to count.
   */
  completedSmartDownloads = async () =>
    Array.from({ length: 12 }, (_, index) => ({ objectType: index < 10 ? 'album' : 'playlist' }))
  estimatedMediaBytesPerSecond = async () => 40_000
  hasDownloadsWithTypeSync = () => false
  /**
   * Goes to the preferences and not to a field here, so the choice is kept outside the sample and
   * no listener of this class is told.
   */
  changeQuality(quality: DownloadQualityLevel) {
    di.get(PreferencesManager).downloadsPreferences.downloadQuality = quality
  }
}

function coreWith(state: DownloadManagerState): SampleCore {
  const core = new SampleCore()
  // The cast switches off the compiler's check of the sample against the real manager. A member
  // that a widget on these pages newly reads has to be added to SampleDownloads by hand, or it
  // shows up as undefined at run time.
  Object.assign(core, { downloadManager: new SampleDownloads(state) as unknown as typeof noDownloads })
  return core
}

/**
 * Holds the sample albums, so the rows and the menu's head have to stand under this core; the
 * other cores know nothing of them.
 */
const core = coreWith('active')
const smartCore = coreWith('operational')
const idOf = (status: DownloadStatus | undefined, type: string) => `${type} ${status}`
/**
 * Seven manual rows, one for each status and one without, and an eighth for a completed smart
 * download.
 */
const shown = [
  ...statuses.map(status => ({ status, type: 'manual' as const })),
  { status: 'completed', type: 'smart' } as const,
]
// Storing the album and its entry under the same id is what ties a row to its status. The album
// without a status gets no entry, so the cache answers undefined for it.
for (const { status, type } of shown) {
  const id = idOf(status, type)
  const facts = {
    title: status ?? 'not downloaded',
    albumArtist: type,
    source: 'Local',
    isDownloadSupported: true,
  } as const
  void core.objects.storeObject('album', albumMetadata(id, facts))
  if (status) entries.set(id, entryOf(status, type))
}

/**
 * Renders nothing. The preference is set once the page is mounted, so loading the module doesn't
 * touch the preferences.
 */
function EnableSmartDownloads() {
  useEffect(() => {
    di.get(PreferencesManager).smartDownloadPreferences.enabled = true
  }, [])
  return null
}

const Downloads = () => (
  <View>
    <SampleCoreScope core={core}>
      <Section title="How the downloads are getting on">
        <DownloadManagerStatus />
      </Section>
    </SampleCoreScope>
    <SampleCoreScope core={coreWith('noWifiConnectivity')}>
      <Section title="What keeps them">
        <DownloadManagerStatus />
      </Section>
    </SampleCoreScope>
    <SampleCoreScope core={core}>
      <Section title="Rows">
        {shown.map(({ status, type }) => (
          <CoreObjectWidget
            key={idOf(status, type)}
            type="album"
            objectId={idOf(status, type)}
            builder={album => <AlbumRow album={album} />}
          />
        ))}
      </Section>
      <Section title="The head of a download's menu">
        <CoreObjectWidget
          type="album"
          objectId={idOf('completed', 'smart')}
          builder={album => <DownloadableItemHeaderRow object={album as Album} />}
        />
      </Section>
    </SampleCoreScope>
  </View>
)

/**
 * Runs on the operational core, whose smart downloads start out active, so the pause control has
 * something to pause.
 */
const SmartDownloads = () => (
  <SampleCoreScope core={smartCore}>
    <EnableSmartDownloads />
    <SmartDownloadsAlbumCollage />
    <Section title="State">
      <SmartDownloadsInteractiveActivityIcon />
      <SmartDownloadsPauseControlIcon />
    </Section>
    <Section title="Budget">
      <SmartDownloadMaxContentSizeSlider />
      <SmartDownloadMaxContentSizeSlider showsRangeEndCaptions />
    </Section>
    <Section title="What they have brought">
      <SmartDownloadsPlayableItemSummary useEqualWidthColumns />
    </Section>
    <Section title="Storage">
      <StorageDiagram />
    </Section>
    <Section title="Settings">
      <StatusSection />
      <StorageSection />
      <QualitySection />
    </Section>
  </SampleCoreScope>
)

export const downloadPages: GalleryPage[] = [
  ...routedPages('downloads', () => <Downloads />),
  ...routedPages('smart downloads', () => <SmartDownloads />),
]
