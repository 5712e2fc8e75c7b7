/*
 * Collects the times and sizes of one page load and reports them once, when the load ends. The
 * caller hands in the status and headers, then the fragments, then says whether the stream was
 * read to its end, and `end` closes the account. Until then lines of text gather in one list and
 * counts by fragment type in a map. `end` fixes the total time and the sums first and passes the
 * same numbers to the log, the developer information, the benchmark and the analytics. A timer
 * started with the object calls `end` as well, so a load that hangs is reported too.
 */
import { clock } from '#common/clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { AnswerHeaders } from '#src/connectivity/network/raw_result.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { Logger } from '#src/logging/logger.ts'
import { logBenchmark } from '#src/logging/logging_category.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'

const limitMs = 15_000
const width = 61

interface FragmentStats {
  count: number
  /** Opened and inflated. */
  dataBytes: number
  receivedBytes: number
}

const kibibytes = (bytes: number) => `${Math.round(bytes / 1024)}KiB`

/**
 * Shared by all loads in this process, so that two loads of the same path have different logger
 * names.
 */
let lastNumber = 0

/** Times one page load and tells the log, the developer information and the analytics about it. */
export class PageLoadLogger {
  readonly #path: string
  readonly #logger: Logger
  readonly #start = clock.elapsed()
  readonly #details: string[] = []
  /** By type, in the order in which they came. */
  readonly #stats = new Map<string, FragmentStats>()
  /**
   * Ends the load as failed when nobody has ended it after 15 seconds. `end` cancels it, and an
   * `end` that comes later from the caller then does nothing.
   */
  readonly #limit = clock.after(limitMs, () => this.end({ abort: true }))
  #status: number | undefined
  #responseTime: number | undefined
  #firstFragmentTime: number | undefined
  #isComplete = false
  #isEnded = false

  constructor(serverId: string | undefined, path: string, content: HttpContent | undefined) {
    this.#path = path
    this.#logger = Logger.named(`page:${++lastNumber}:${path}`)
    this.#logger.fine(`[0ms] Begin loading page ${path}...`)
    this.#write('HTTP Request', `    Base Url: ${serverId ?? null}`, `    Path:     ${path}`)
    // Only the length is written down, so what was sent stays out of the log.
    if (content?.contentType) this.#write(`    Data: <${content.length} bytes>`)
  }

  gotHttpResponse(status: number, headers: AnswerHeaders): void {
    this.#status = status
    this.#responseTime = this.#time
    this.#write('HTTP Response:', `    HTTP/1.1 ${status}`)
    // The names of the headers go into the log without their values.
    this.#write(...Object.keys(headers).map(name => `    ${name}`), 'Fragments:')
  }

  gotFragment({ type, entity, originalLength }: ResponseFragment): void {
    // The sums have been reported by then, and the summary may still read the map, so a late
    // fragment must not change it.
    if (this.#isEnded) return
    const time = this.#time
    const key = type ?? ''
    const length = entity?.body.length ?? 0
    const stats = this.#stats.get(key) ?? { count: 0, dataBytes: 0, receivedBytes: 0 }
    // Setting a key that is there already keeps its place in the map, so the order of first
    // arrival holds. The counts below change the stored object itself.
    this.#stats.set(key, stats)
    stats.count++
    stats.dataBytes += length
    stats.receivedBytes += originalLength
    // These get no line of their own here; `#summary` adds one line for each such type instead.
    if (!key.startsWith('object.'))
      this.#write(`    [${time}ms] fragment type=${type ?? null}, data=<${length} bytes>`)
    this.#firstFragmentTime ??= time
  }

  streamComplete(): void {
    this.#isComplete = true
  }

  /** Only the first call counts. */
  end({ abort = false } = {}): void {
    if (this.#isEnded) return
    this.#isEnded = true
    this.#limit.cancel()
    const time = this.#time
    // Without a status no answer came, so a plain `end()` after a failed request counts as a
    // failure as well.
    const isFailed = abort || this.#status === undefined
    const total = this.#total
    this.#logger.info(() => this.#summary(time, total, isFailed))
    // A load that took 480 ms, with its first fragment after 120 ms and 1536 bytes received, reads
    // as the path and then `120-480ms, 2KiB`, since 1.5 is rounded up.
    DeveloperInfo.write(
      isFailed
        ? `${this.#path}: ${time}ms`
        : `${this.#path}: ${this.#firstFragmentTime ?? null}-${time}ms, ${kibibytes(total.receivedBytes)}`,
    )
    // Times are comparable only between pages that were read to their end, so one that broke off
    // midway gives no benchmark.
    if (!isFailed && this.#isComplete && this.#status === 200) this.#logBenchmark(time)
    this.#report(time, total, isFailed)
  }

  get #time(): number {
    return Math.trunc(clock.elapsed() - this.#start)
  }

  /**
   * Added up over all types at each call, which is why `end` asks once and passes the result on.
   * With no fragments, all three sums are 0.
   */
  get #total(): FragmentStats {
    const sum = (field: keyof FragmentStats) =>
      this.#stats.values().reduce((total, stats) => total + stats[field], 0)
    return { count: sum('count'), dataBytes: sum('dataBytes'), receivedBytes: sum('receivedBytes') }
  }

  #write(...lines: string[]): void {
    this.#details.push(...lines)
  }

  #summary(time: number, total: FragmentStats, isFailed: boolean): string {
    const line = (label: string, text: string) => `    ${label}:`.padEnd(28) + text
    // A time that was never taken gives an empty list, which leaves no line behind when it is
    // spread into the summary.
    const timeLine = (label: string, milliseconds: number | undefined) =>
      milliseconds === undefined ? [] : [line(label, `${milliseconds}ms`)]
    const objects = [...this.#stats].filter(([type]) => type.startsWith('object.'))
    return [
      '',
      `===[ Page Load (${isFailed ? 'Failed' : 'Completed'}) ]`.padEnd(width, '='),
      ...this.#details,
      ...(objects.length > 0 ? ['Object Fragments:'] : []),
      ...objects.map(
        ([type, { count, dataBytes, receivedBytes }]) =>
          `    ${type}: ${count} fragments, ${receivedBytes} bytes (${dataBytes} uncompressed)`,
      ),
      'Stats:',
      line(
        'Received',
        `${total.count} fragments, ${kibibytes(total.receivedBytes)} (${kibibytes(total.dataBytes)} uncompressed)`,
      ),
      ...timeLine('Time to HTTP response', this.#responseTime),
      ...timeLine('Time to first fragment', this.#firstFragmentTime),
      ...timeLine('Total time', time),
      '='.repeat(width),
    ].join('\n')
  }

  #logBenchmark(time: number): void {
    const times = [
      ['HTTP response', this.#responseTime],
      ['First fragment', this.#firstFragmentTime],
      ['Total', time],
    ] as const
    // A page without fragments has no time for the first one, and its benchmark then holds two
    // entries.
    logBenchmark(`Page Load ${this.#path}`, new Map(times.filter(([, value]) => value !== undefined)))
  }

  #report(time: number, total: FragmentStats, isFailed: boolean): void {
    // Fragments without a type are counted together under the empty string.
    const fragments = [...this.#stats].map(([type, { count, receivedBytes }]) => ({
      type,
      count,
      bytes_transferred: receivedBytes,
    }))
    const properties = {
      api_path: this.#path,
      is_failed: isFailed,
      http_response_time_ms: this.#responseTime,
      first_fragment_time_ms: this.#firstFragmentTime,
      total_time_ms: time,
      fragment_count: total.count,
      bytes_transferred: total.receivedBytes,
      fragments_json: { fragments },
    }
    Analytics.report(new AnalyticsEvent('tarnmobile.page_load', { properties }))
  }
}
