import { Bits } from '#src/bits/bits.ts'
import { type Level, Logger, levels, logLevelFromStringOrNull } from './logger.ts'

/** What can be made more or less talkative from afar. The display name is the logger's name in each line. */
export class LoggingCategory {
  static readonly values: LoggingCategory[] = []

  static readonly general = new LoggingCategory('general', 'General', 'general')
  static readonly userInput = new LoggingCategory('userInput', 'User Input', 'user_input')
  static readonly warningShown = new LoggingCategory('warningShown', 'Warning Shown', 'warning_shown')
  static readonly httpRequest = new LoggingCategory('httpRequest', 'Http Request', 'http_request')
  static readonly dbOperation = new LoggingCategory('dbOperation', 'Database Operation', 'db_operation')
  static readonly system = new LoggingCategory('system', 'System / App State', 'system')
  static readonly uiPerformance = new LoggingCategory(
    'uiPerformance',
    'UI - Frame Building/Rendering Performance',
    'ui_performance',
  )
  static readonly playback = new LoggingCategory('playback', 'Playback', 'playback')
  static readonly speechAssistant = new LoggingCategory(
    'speechAssistant',
    'Speech Assistant',
    'speech_assistant',
  )
  static readonly connection = new LoggingCategory('connection', 'Connection', 'connection')
  static readonly connectionStateManager = new LoggingCategory(
    'connectionStateManager',
    'ConnectionStateManager',
    'connection.state_manager',
  )
  static readonly onboarding = new LoggingCategory('onboarding', 'Onboarding', 'onboarding')
  static readonly analytics = new LoggingCategory('analytics', 'Analytics', 'analytics')
  static readonly carPlay = new LoggingCategory('carPlay', 'CarPlay', 'carplay')
  static readonly carPlayV2 = new LoggingCategory('carPlayV2', 'CarPlay2', 'carplay2')
  static readonly androidAuto = new LoggingCategory('androidAuto', 'AndroidAuto', 'android_auto')
  static readonly cloudSync = new LoggingCategory('cloudSync', 'CloudSync', 'cloud_sync')
  static readonly download = new LoggingCategory('download', 'Download', 'download')
  static readonly smartDownloads = new LoggingCategory('smartDownloads', 'Smart Downloads', 'smart_downloads')
  static readonly databaseBackgroundOpQueue = new LoggingCategory(
    'databaseBackgroundOpQueue',
    'Database Background Op Queue',
    'database_background_op_queue',
  )
  static readonly dsp = new LoggingCategory('dsp', 'DSP', 'dsp')
  static readonly navigation = new LoggingCategory('navigation', 'Navigation', 'navigation')
  static readonly playbackInterface = new LoggingCategory(
    'playbackInterface',
    'Playback - Playback Interface',
    'playback_interface',
  )
  static readonly landingPages = new LoggingCategory('landingPages', 'Landing Pages', 'landing_pages')
  static readonly recentManager = new LoggingCategory('recentManager', 'RecentManager', 'recent_manager')
  static readonly syncManager = new LoggingCategory('syncManager', 'SyncManager', 'sync_manager')
  static readonly mutationsManager = new LoggingCategory(
    'mutationsManager',
    'MutationsManager',
    'mutations_manager',
  )
  static readonly benchmark = new LoggingCategory('benchmark', 'Benchmark', 'benchmark')
  static readonly supportUpload = new LoggingCategory('supportUpload', 'Support Upload', 'support_upload')

  readonly name: string
  readonly displayName: string
  readonly levelBitName: string
  #logger: Logger | undefined

  private constructor(name: string, displayName: string, levelBit: string) {
    this.name = name
    this.displayName = displayName
    this.levelBitName = `tarnmobile.logging.${levelBit}`
    LoggingCategory.values.push(this)
  }

  get logger(): Logger {
    if (!this.#logger) {
      this.#logger = Logger.named(this.displayName)
      this.#logger.level = resolveLogLevel(this)
    }
    return this.#logger
  }

  /** A logger for a part of the category, which follows the category's level. */
  child(name: string): Logger {
    return Logger.named(`${this.displayName}.${name}`)
  }

  toString(): string {
    return `LoggingCategory.${this.name}`
  }
}

let fallbackLogLevel: Level = levels.severe

/** The level that holds where no remote value gives one. */
export function setFallbackLogLevel(level: Level): void {
  fallbackLogLevel = level
}

function bitLogLevel(name: string): Level | undefined {
  const { value } = Bits.get(name)
  return typeof value === 'string' ? logLevelFromStringOrNull(value) : undefined
}

export function resolveLogLevel(category?: LoggingCategory): Level {
  return (
    bitLogLevel('tarnmobile.logging.override') ??
    (category && bitLogLevel(category.levelBitName)) ??
    bitLogLevel('tarnmobile.logging.global') ??
    fallbackLogLevel
  )
}

/** The level that the local log files want, or none when there are to be none. */
export function localDiskLogLevel(): Level | undefined {
  const level = bitLogLevel('tarnmobile.logging.local_disk.level')
  return level && level.value < levels.off.value ? level : undefined
}

/** Sets all levels by the remote values as they are now, low enough for every sink. */
export function applyResolvedLogLevels(): void {
  const disk = localDiskLogLevel()
  const forAllSinks = (level: Level) => (disk && disk.value < level.value ? disk : level)
  Logger.root.level = forAllSinks(resolveLogLevel())
  for (const category of LoggingCategory.values)
    category.logger.level = forAllSinks(resolveLogLevel(category))
}

/** What holds until the remote values are known. */
export function applyStartupLogFloor(): void {
  for (const logger of [Logger.root, ...LoggingCategory.values.map(category => category.logger)])
    logger.level = levels.warning
}

/** The categories' loggers that are used most; the others are reached through their category. */
export const Loggers = {
  get general() {
    return LoggingCategory.general.logger
  },
  get userInput() {
    return LoggingCategory.userInput.logger
  },
  get httpRequest() {
    return LoggingCategory.httpRequest.logger
  },
  get dbOperation() {
    return LoggingCategory.dbOperation.logger
  },
  get playback() {
    return LoggingCategory.playback.logger
  },
  get playbackEngine() {
    return LoggingCategory.playback.logger
  },
  get speechAssistant() {
    return LoggingCategory.speechAssistant.logger
  },
  get connection() {
    return LoggingCategory.connection.logger
  },
  get analytics() {
    return LoggingCategory.analytics.logger
  },
  get carPlay() {
    return LoggingCategory.carPlay.logger
  },
  get carPlayV2() {
    return LoggingCategory.carPlayV2.logger
  },
  get androidAuto() {
    return LoggingCategory.androidAuto.logger
  },
  get navigation() {
    return LoggingCategory.navigation.logger
  },
  get playbackInterface() {
    return LoggingCategory.playbackInterface.logger
  },
  get syncManager() {
    return LoggingCategory.syncManager.logger
  },
  get mutationsManager() {
    return LoggingCategory.mutationsManager.logger
  },
  get benchmark() {
    return LoggingCategory.benchmark.logger
  },
  get supportUpload() {
    return LoggingCategory.supportUpload.logger
  },
  get uiPerformance() {
    return LoggingCategory.uiPerformance.logger
  },
  get dsp() {
    return LoggingCategory.dsp.logger
  },
}

export function logBenchmark(name: string, values: ReadonlyMap<string, unknown>): void {
  Loggers.benchmark.info(() => {
    const lines = [...values].map(([key, value]) => `\t${key}: ${value}\n`)
    return `Benchmark, ${name} (milliseconds):\n${lines.join('')}`
  })
}
