import { Assistant } from './assistant/assistant.ts'
import { type Battery, BatteryStandIn } from './battery/battery.ts'
import { HeadUnit } from './car/head_unit.ts'
import { type Messenger, MessengerStandIn } from './channels/messenger.ts'
import { type Clipboard, ClipboardStandIn } from './clipboard/clipboard.ts'
import { type CrashReports, CrashReportsStandIn } from './crash_reports/crash_reports.ts'
import { type Device, DeviceStandIn } from './device/device.ts'
import { type Disk, DiskStandIn } from './disk/disk.ts'
import { type FileOpener, FileOpenerStandIn } from './file_opener/file_opener.ts'
import { type Haptics, HapticsStandIn } from './haptics/haptics.ts'
import { type Lifecycle, LifecycleStandIn } from './lifecycle/lifecycle.ts'
import { LocaleStandIn, type PhoneLocale } from './locale/locale.ts'
import { type NetworkState, NetworkStateStandIn } from './network_state/network_state.ts'
import { type Notifications, NotificationsStandIn } from './notifications/notifications.ts'
import { type PlaybackEnginePlatform, PlaybackEngineStandIn } from './playback_engine/playback_engine.ts'
import { type PushMessages, PushMessagesStandIn } from './push_messages/push_messages.ts'
import { type Scheduler, SchedulerStandIn } from './scheduler/scheduler.ts'
import { type Share, ShareStandIn } from './share/share.ts'
import { type StatusBar, StatusBarStandIn } from './status_bar/status_bar.ts'
import { type StoreReview, StoreReviewStandIn } from './store_review/store_review.ts'
import { TelephonyStandIn } from './telephony/telephony.ts'
import { type Thermal, ThermalStandIn } from './thermal/thermal.ts'
import { type UrlLauncher, UrlLauncherStandIn } from './url_launcher/url_launcher.ts'
import { type WakeLock, WakeLockStandIn } from './wake_lock/wake_lock.ts'
import { type WebAuthentication, WebAuthenticationStandIn } from './web_authentication/web_authentication.ts'
import { type WebViews, WebViewsStandIn } from './web_view/web_view.ts'
import { type PhoneWindow, WindowStandIn } from './window/window.ts'

/** What the application sees of the phone. */
export interface Phone {
  readonly battery: Battery
  readonly clipboard: Clipboard
  readonly crashReports: CrashReports
  readonly device: Device
  readonly disk: Disk
  readonly fileOpener: FileOpener
  readonly haptics: Haptics
  readonly lifecycle: Lifecycle
  readonly locale: PhoneLocale
  /** To the car, the assistant and the other programs beside the application. Of the main thread. */
  readonly messenger: Messenger
  /**
   * The scheduler holds this same object, so a task that needs a network waits for what is
   * reported here.
   */
  readonly networkState: NetworkState
  readonly notifications: Notifications
  readonly playbackEngine: PlaybackEnginePlatform
  readonly pushMessages: PushMessages
  readonly scheduler: Scheduler
  readonly share: Share
  readonly statusBar: StatusBar
  readonly storeReview: StoreReview
  readonly thermal: Thermal
  /**
   * Opens web addresses only, and needs a page for it: without one, `canOpen` answers false and
   * `open` rejects with the code 'no-page'.
   */
  readonly urlLauncher: UrlLauncher
  readonly wakeLock: WakeLock
  readonly webAuthentication: WebAuthentication
  readonly webViews: WebViews
  /**
   * Its values are undefined until something is reported, and again after a reset, so readers must
   * allow for that.
   */
  readonly window: PhoneWindow
}

/**
 * These four are made ahead of the rest because others take them in their constructors. Each must
 * stay a single instance: with a second `NetworkStateStandIn`, for example, the scheduler would
 * wait for a network that no report ever reaches.
 */
const lifecycle = new LifecycleStandIn()
const messenger = new MessengerStandIn()
const networkState = new NetworkStateStandIn()
const playbackEngine = new PlaybackEngineStandIn()

/**
 * The same services with their control faces: what the phone reports, and what it answers, fails to do or never
 * answers. For the view toolkit, which reports what the page does, and for tests. Works in the main thread.
 */
export const phoneControl = {
  assistant: new Assistant(messenger.otherEnd, playbackEngine.systemPlayer),
  battery: new BatteryStandIn(),
  car: new HeadUnit(messenger.otherEnd, playbackEngine),
  clipboard: new ClipboardStandIn(),
  crashReports: new CrashReportsStandIn(),
  device: new DeviceStandIn(),
  disk: new DiskStandIn(),
  fileOpener: new FileOpenerStandIn(),
  haptics: new HapticsStandIn(),
  lifecycle,
  locale: new LocaleStandIn(),
  messenger,
  networkState,
  notifications: new NotificationsStandIn(),
  playbackEngine,
  pushMessages: new PushMessagesStandIn(lifecycle),
  scheduler: new SchedulerStandIn(networkState),
  share: new ShareStandIn(),
  statusBar: new StatusBarStandIn(),
  storeReview: new StoreReviewStandIn(),
  telephony: new TelephonyStandIn(messenger.otherEnd),
  thermal: new ThermalStandIn(),
  urlLauncher: new UrlLauncherStandIn(),
  wakeLock: new WakeLockStandIn(),
  webAuthentication: new WebAuthenticationStandIn(),
  webViews: new WebViewsStandIn(),
  window: new WindowStandIn(),
}

/**
 * The very same object, not a copy, so whatever is reported through `phoneControl` shows here at
 * once. The type is what narrows it, and the compiler objects here when a service of `Phone` is
 * missing above.
 */
export const phone: Phone = phoneControl
