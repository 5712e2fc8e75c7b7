/*
 * Logs ids for the sync manager, up to fifty in one line and more in lines of fifty: 120 ids give
 * [0..49], [50..99] and [100..119].
 */
import { Loggers } from '#src/logging/logging_category.ts'

const inOneLine = 50

export function logFineChunkedIds(label: string, ids: readonly string[]): void {
  const logger = Loggers.syncManager
  if (ids.length <= inOneLine) return logger.fine(() => `${label}: ${ids.join(', ')}`)
  logger.fine(`${label} (${ids.length} items, chunked ${inOneLine}/line):`)
  for (let start = 0; start < ids.length; start += inOneLine) {
    const some = ids.slice(start, start + inOneLine)
    logger.fine(() => `  [${start}..${start + some.length - 1}]: ${some.join(', ')}`)
  }
}
