import { ChangeNotifier } from '#common/change_notifier.ts'
import { type Level, Logger, levels, logLevelFromStringOrNull } from './logger.ts'

/** By each category's name what its lines show, and the end of the remote value that sets its level. */
const categories = {
  general: ['General', 'general'],
  userInput: ['User Input', 'user_input'],
  warningShown: ['Warning Shown', 'warning_shown'],
  httpRequest: ['Http Request', 'http_request'],
  dbOperation: ['Database Operation', 'db_operation'],
  system: ['System / App State', 'system'],
  uiPerformance: ['UI - Frame Building/Rendering Performance', 'ui_performance'],
  playback: ['Playback', 'playback'],
  speechAssistant: ['Speech Assistant', 'speech_assistant'],
  connection: ['Connection', 'connection'],
  connectionStateManager: ['ConnectionStateManager', 'connection.state_manager'],
  onboarding: ['Onboarding', 'onboarding'],
  analytics: ['Analytics', 'analytics'],
  carPlay: ['CarPlay', 'carplay'],
  carPlayV2: ['CarPlay2', 'carplay2'],
  androidAuto: ['AndroidAuto', 'android_auto'],
  cloudSync: ['CloudSync', 'cloud_sync'],
  download: ['Download', 'download'],
  smartDownloads: ['Smart Downloads', 'smart_downloads'],
  databaseBackgroundOpQueue: ['Database Background Op Queue', 'database_background_op_queue'],
  dsp: ['DSP', 'dsp'],
  navigation: ['Navigation', 'navigation'],
  playbackInterface: ['Playback - Playback Interface', 'playback_interface'],
  landingPages: ['Landing Pages', 'landing_pages'],
  recentManager: ['RecentManager', 'recent_manager'],
  syncManager: ['SyncManager', 'sync_manager'],
  mutationsManager: ['MutationsManager', 'mutations_manager'],
  benchmark: ['Benchmark', 'benchmark'],
  supportUpload: ['Support Upload', 'support_upload'],
} as const
type CategoryName = keyof typeof categories

/** What can be made more or less talkative from afar. */
class Category {
  readonly name: string
  /** Also the name of its logger. */
  readonly displayName: string
  readonly levelBitName: string
  #logger: Logger | undefined

  constructor(name: CategoryName) {
    const [displayName, levelBit] = categories[name]
    this.name = name
    this.displayName = displayName
    this.levelBitName = `tarnmobile.logging.${levelBit}`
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
    return Logger.named(`${this.logger.fullName}.${name}`)
  }

  toString(): string {
    return `LoggingCategory.${this.name}`
  }
}
export type LoggingCategory = Category

const names = Object.keys(categories) as CategoryName[]

export const LoggingCategory = Object.fromEntries(names.map(name => [name, new Category(name)])) as {
  readonly [Name in CategoryName]: Category
}

/** In their order. */
export const loggingCategories: readonly LoggingCategory[] = Object.values(LoggingCategory)

/** The categories' loggers: `Loggers.playback.info('…')`. */
export const Loggers = Object.defineProperties(
  {},
  Object.fromEntries(names.map(name => [name, { get: () => LoggingCategory[name].logger }])),
) as { readonly [Name in CategoryName]: Logger }

const levelBitNames = new Set([
  'tarnmobile.logging.override',
  'tarnmobile.logging.global',
  'tarnmobile.logging.local_disk.level',
  ...loggingCategories.map(({ levelBitName }) => levelBitName),
])

/** Whether the remote value of that name is a log level. */
export const isLoggingBitName = (name: string): boolean => levelBitNames.has(name)

let fallbackLogLevel: Level = levels.severe
let remoteValue: (bitName: string) => unknown = () => undefined

/** The level that holds where no remote value gives one. */
export function setFallbackLogLevel(level: Level): void {
  fallbackLogLevel = level
}

/** Where the remote values are found; they themselves log. */
export function takeLogLevelsFrom(read: (bitName: string) => unknown): void {
  remoteValue = read
}

function bitLogLevel(name: string): Level | undefined {
  const value = remoteValue(name)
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

const leveledLoggers = () => [Logger.root, ...loggingCategories.map(category => category.logger)]

/** Of the root and the categories, for other threads. */
export const currentLogLevels = (): Level[] => leveledLoggers().map(({ effectiveLevel }) => effectiveLevel)

export function setLogLevels(all: readonly Level[]): void {
  for (const [index, logger] of leveledLoggers().entries()) logger.level = all[index]
  logLevelChanges.notifyListeners()
}

export const logLevelChanges = new ChangeNotifier()

/** Sets all levels by the remote values as they are now, low enough for every sink. */
export function applyResolvedLogLevels(): void {
  const disk = localDiskLogLevel()
  const forAllSinks = (level: Level) => (disk && disk.value < level.value ? disk : level)
  setLogLevels([undefined, ...loggingCategories].map(category => forAllSinks(resolveLogLevel(category))))
}

/** What holds until the remote values are known. */
export function applyStartupLogFloor(): void {
  for (const logger of leveledLoggers()) logger.level = levels.warning
}

export function logBenchmark(name: string, values: ReadonlyMap<string, unknown>): void {
  Loggers.benchmark.info(() => {
    const lines = [...values].map(([key, value]) => `\t${key}: ${value}\n`)
    return `Benchmark, ${name} (milliseconds):\n${lines.join('')}`
  })
}
