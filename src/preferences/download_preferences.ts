import * as z from 'zod'
import { localDateText } from '#common/date_text.ts'
import { jsonObject, orElse, toJsonText } from '#common/json_records.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import { DownloadStatus, TrackDownloadStatus } from '#src/records/downloads/download_status.ts'
import {
  bool,
  date,
  dateText,
  type FieldType,
  int,
  json,
  jsonTexts,
  member,
  optional,
  text,
  texts,
} from './preference_field.ts'
import { named, notifying, type PreferencesNamespace, preferences } from './preferences_namespace.ts'

const localDate = (absent: number): FieldType<Date> => ({
  ...dateText(localDateText),
  absent: () => new Date(absent),
})

const quality = member(DownloadQualityLevel.options, 'lossyHigh')

/** By id. An entry whose status is none is left out. */
const statuses = <Status extends string>(status: z.ZodType<Status>) =>
  json(z.record(z.string(), status.optional()), () => ({}) as Record<string, Status | undefined>)

/** Equal ones count once. */
const requests: FieldType<DownloadItemRequest[]> = (() => {
  const all = jsonTexts(DownloadItemRequest)
  const unique = (items: DownloadItemRequest[]) =>
    uniqueBy(items, item => toJsonText(DownloadItemRequest, item))
  return {
    ...all,
    decode: (stored, skip) => unique(all.decode(stored, skip)),
    encode: value => all.encode(unique(value)),
  }
})()

const DownloadSettings = z.object({
  wifiOnly: orElse(z.boolean(), () => true),
  downloadQuality: DownloadQualityLevel.catch('lossyHigh'),
  userPaused: orElse(z.boolean(), () => false),
})
export type DownloadSettings = z.infer<typeof DownloadSettings>

/** The download settings, and what the download manager keeps between runs. */
export class DownloadsPreferences extends preferences('DownloadsPreferences', {
  wifiOnly: notifying(bool(true)),
  /** What the server last said. */
  hasDownloadableAlbums: notifying(bool(true)),
  shouldRefreshDownloadedAlbumsCache: bool(true),
  /** Ids of the albums that the refresh has dealt with. */
  refreshedAlbums: named('refreshedAlbumsSet', texts()),
  /** Stored without a name, it is the original. */
  downloadQuality: notifying({
    ...quality,
    decode: (stored, skip) => (stored === '' ? 'original' : quality.decode(stored, skip)),
  }),
  downloadQualityHasBeenReported: bool(),
  downloadLocationHasBeenReported: bool(),
  /** Empty for the phone's own storage. */
  downloadLocationName: text(),
  /** By quality, the bytes that a second of sound will take; with the time at which the server said so. */
  downloadSizeEstimation: json(jsonObject, () => ({})),
  userPaused: bool(),
  downloadableDownloadStatusCache: statuses(DownloadStatus),
  trackDownloadStatusCache: statuses(TrackDownloadStatus),
  lastDownloadsPausedNotificationDate: localDate(0),
  /** Ids of what had failed when the last session ended. */
  lastFailedDownloadIds: texts(),
  itemsPendingImageCache: named('itemsPendingPageCache', requests),
  itemsPendingDetailsPageCache: requests,
  lastDownloadCompletedDate: notifying(localDate(0)),
  /** At first later than the last download, so that there is no news. */
  lastVisitedDownloadsPageDate: notifying(localDate(1)),
}) {
  /** What outlasts a logout. */
  toJson(): DownloadSettings {
    return {
      wifiOnly: this.wifiOnly,
      downloadQuality: this.downloadQuality,
      userPaused: this.userPaused,
    }
  }

  applySettingsFromJson(settings: unknown): void {
    const { wifiOnly, downloadQuality, userPaused } = DownloadSettings.parse(settings)
    this.wifiOnly = wifiOnly
    this.downloadQuality = downloadQuality
    this.userPaused = userPaused
  }
}

const defaultBudget = 5 * 2 ** 30

const SmartDownloadSettings = z.object({
  enabled: orElse(z.boolean(), () => false),
  userPaused: orElse(z.boolean(), () => false),
  showSmartDownloadActivationHintWidget: orElse(z.boolean(), () => true),
  showSmartDownloadSetupHintWidget: orElse(z.boolean(), () => true),
  maxTotalContentSize: orElse(z.int(), () => defaultBudget),
})
export type SmartDownloadSettings = z.infer<typeof SmartDownloadSettings>

function announceBudget(preferences: PreferencesNamespace, bytes: number): void {
  bus.emit(new Event('SmartDownloadsPreferencesChangeEventName.smartDownloadsMaxContentSize', bytes))
  preferences.notifyListeners()
}

export class SmartDownloadPreferences extends preferences('SmartDownloadPreferences', {
  enabled: {
    type: bool(),
    onSet(preferences, isEnabled) {
      bus.emit(
        new Event('SmartDownloadsAnalyticsEventName.smartDownloadsEnabledPreferenceChanged', isEnabled),
      )
      preferences.notifyListeners()
    },
  },
  showSmartDownloadActivationHintWidget: notifying(bool(true)),
  showSmartDownloadSetupHintWidget: notifying(bool(true)),
  /** In bytes, for the present download location. Setting it is the user's choice, which is reported. */
  maxTotalContentSize: {
    type: int(defaultBudget),
    onSet(preferences, bytes) {
      announceBudget(preferences, bytes)
      bus.emit(
        new Event('SmartDownloadsAnalyticsEventName.smartDownloadsMaxContentSizePreferenceChanged', bytes),
      )
    },
  },
  /** "internal" or the external storage's name, with its budget. */
  maxTotalContentSizeByLocation: json(z.record(z.string(), z.int()), () => ({})),
  lastUpdateTime: optional(date),
  /** There will be no updates any more. */
  lastUpdateWasTerminal: bool(),
  downloadsAbortedDueToEnvStateChange: bool(),
  showSmartDownloadsRequirementPrompt: bool(true),
  userPaused: notifying(bool()),
}) {
  /** Takes the budget that another location had. */
  useMaxTotalContentSizeOfLocation(bytes: number): void {
    this.fields.maxTotalContentSize.value = bytes
    announceBudget(this, bytes)
  }

  /** What outlasts a logout. */
  toJson(): SmartDownloadSettings {
    return {
      enabled: this.enabled,
      userPaused: this.userPaused,
      showSmartDownloadActivationHintWidget: this.showSmartDownloadActivationHintWidget,
      showSmartDownloadSetupHintWidget: this.showSmartDownloadSetupHintWidget,
      maxTotalContentSize: this.maxTotalContentSize,
    }
  }

  applySettingsFromJson(settings: unknown): void {
    Object.assign(this, SmartDownloadSettings.parse(settings))
  }
}

/** Which warnings about downloads may still be shown. */
export class DownloadPromptPreferences extends preferences('DownloadPromptPreferences', {
  showNotOnWifiPrompt: notifying(bool(true)),
  showPromptLowStorageAlready: notifying(bool(true), 'showPromptLowStorage'),
  showPromptInsufficientSpace: notifying(bool(true)),
  showPromptDownloadsStopped: notifying(bool(true)),
  showMarginalBackgroundDownloadsSupportPrompt: notifying(
    bool(true),
    'showMarginalBackgroundDownloadSupportPrompt',
  ),
}) {}
