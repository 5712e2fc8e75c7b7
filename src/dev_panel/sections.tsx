/*
 * Gathers the sections of the developer panel in one table that pairs a title with the component
 * to mount. The list reads it at each render: `Content` is mounted with the core when a tile is
 * opened, `Action` stands in the heading, and `isShown` decides whether there is a tile at all.
 * The title is also the key of the tile and what a pin is remembered by, so it has to be unique.
 * The order here holds for sections that aren't pinned.
 */
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import {
  ShowHideContentDebugInfo,
  showHideContentManager,
} from '#src/design_system/controls/show_hide_content.tsx'
import { SpeechAssistantReportsModel } from '#src/speech_assistant/speech_assistant_reports_model.ts'
import { BitsInfo, RefreshBits } from './bits/bits_info.tsx'
import type { DevPanelSection } from './dev_panel_section.ts'
import { DownloadsInfo } from './downloads/downloads_info.tsx'
import { PlaylistDuplicatesInfo } from './library/playlist_duplicates_info.tsx'
import { RecentsInfo } from './library/recents_info.tsx'
import { CarReportInfo } from './logs/car_report_info.tsx'
import { LogsInfo } from './logs/logs_info.tsx'
import { BenchmarkResults } from './performance/benchmark_results.tsx'
import { StartupProfilingInfo } from './performance/startup_profiling_info.tsx'
import { UiConstructionDevPanelSection } from './performance/ui_construction.tsx'
import { PlaybackInfo } from './playing/playback_info.tsx'
import { QueueInfo } from './playing/queue_info.tsx'
import { ScrobblingInfo } from './playing/scrobbling_info.tsx'
import { BugForm, DevLog } from './report_a_bug.tsx'
import { BrowseSettingsInfo } from './state/browse_settings_info.tsx'
import { ClientInfoWidget } from './state/client_info.tsx'
import { ConnectivityStateInfo } from './state/connection_info.tsx'
import { CoreDeveloperInfoView } from './state/core_info.tsx'
import { PreferencesManagerInfo } from './state/preferences_info.tsx'
import { SpeechAssistantDeveloperInfoWidget } from './state/speech_assistant_info.tsx'
import { DatabaseDebugInfo } from './stores/database_info.tsx'
import { ImageCacheInfo } from './stores/image_cache_info.tsx'
import { PageCacheInfo } from './stores/page_cache_info.tsx'

/** All that the panel shows, in this order. */
export const devPanelSections: readonly DevPanelSection[] = [
  { title: 'Report a Bug', Content: BugForm },
  { title: 'Client Info', Content: ClientInfoWidget },
  { title: 'Core', Content: CoreDeveloperInfoView },
  { title: 'Connection', Content: ConnectivityStateInfo },
  {
    title: 'Speech assistant',
    Content: SpeechAssistantDeveloperInfoWidget,
    // A function and not a value, because the table is built once on loading, when there may be no
    // reports yet. The list follows this model and so asks again when they arrive.
    isShown: () => !SpeechAssistantReportsModel.instance.isEmpty,
  },
  { title: 'Startup profiling', Content: StartupProfilingInfo },
  { title: 'Playback', Content: PlaybackInfo },
  { title: 'Scrobbling', Content: ScrobblingInfo },
  { title: 'Queue', Content: QueueInfo },
  { title: 'Dev Log', Content: DevLog },
  { title: 'Downloads', Content: DownloadsInfo },
  { title: 'Database debug info', Content: DatabaseDebugInfo },
  { title: 'Recents', Content: RecentsInfo },
  { title: 'Logs', Content: LogsInfo },
  { title: 'Android Auto Report', Content: CarReportInfo },
  { title: 'Bits', Content: BitsInfo, Action: RefreshBits },
  {
    title: 'UI Benchmark Results',
    Content: BenchmarkResults,
    // Without a store there can be no results, so that counts as nothing to show.
    isShown: () => CommonEphemeralStore.instance?.valueExists ?? false,
  },
  { title: 'Preferences Manager', Content: PreferencesManagerInfo },
  { title: 'Image Cache', Content: ImageCacheInfo },
  { title: 'UI Construction', Content: UiConstructionDevPanelSection },
  { title: 'Page cache', Content: PageCacheInfo },
  { title: 'Browse Settings', Content: BrowseSettingsInfo },
  {
    title: 'Enable/disable page content',
    Content: ShowHideContentDebugInfo,
    // Asked at each render of the list. While no ids are active the section is left out, even if
    // it is pinned.
    isShown: () => showHideContentManager.hasActiveIds,
  },
  { title: 'Playlist duplicates', Content: PlaylistDuplicatesInfo },
]
