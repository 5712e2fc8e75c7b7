/*
 * Downloads the headphone database of a repository, one JSON object per line, and builds the
 * database from it together with a report of how long each step took. The bytes pass through a
 * chain of async generators that watch for silence, split lines, parse them and check their shape.
 * Each generator pulls from the one before, so the body is read only as fast as the loader's loop
 * asks for objects. The request and the body share one abort controller, so a timeout in either
 * phase ends the same transfer.
 */
import { clock, TimeoutError } from '#common/clock.ts'
import { durationText } from '#common/duration_text.ts'
import { createHttpClient } from '#platform/http/http_client.ts'
import { registerRecords, threadFunction } from '#platform/threads/codec.ts'
import {
  type Equalizer,
  type OpenHeadphonesDbObject,
  openHeadphonesDbObjectFromJson,
  type Product,
  type Vendor,
} from '#src/records/sound/headphone_presets.ts'
import { TarnOpenHeadphonesDatabase } from './open_headphones_database.ts'
import { addressInRepository } from './repository_address.ts'

// — What can be wrong with a repository —

abstract class RepositoryException extends Error {
  /**
   * Uses the `name` that the subclass sets, so a 404 prints as
   * `DatabaseFileNotFoundException(url=…)`.
   */
  override toString(): string {
    return `${this.name}(${this.message})`
  }
}

/** Only texts are kept of what was thrown: it goes to another thread. */
const reportOf = (error: unknown) =>
  `error=${error}, stackTrace=${error instanceof Error ? error.stack : undefined}`

export class DatabaseFileNotFoundException extends RepositoryException {
  override name = 'DatabaseFileNotFoundException'
}

export class UnableToLoadDatabaseFileException extends RepositoryException {
  override name = 'UnableToLoadDatabaseFileException'
}

/** A line of the file is no JSON object. */
export class InvalidJsonLDatabaseFileException extends RepositoryException {
  override name = 'InvalidJsonLDatabaseFileException'
}

/** A line is none of the things that the database may hold. */
export class InvalidJsonSchemaException extends RepositoryException {
  override name = 'InvalidJsonSchemaException'
}

// The loader throws these in its own thread, so the codec between the threads is told of them. A
// further exception class thrown here belongs in this list too.
registerRecords(
  import.meta.url,
  DatabaseFileNotFoundException,
  UnableToLoadDatabaseFileException,
  InvalidJsonLDatabaseFileException,
  InvalidJsonSchemaException,
)

// — Fetching —

/** Milliseconds until the head of the answer must be here. */
const longestRequest = 5000
/** The file may be long and the way slow, but something must keep coming. */
const longestSilence = 30_000

class TarnOpenHeadphonesDatabaseProxy {
  readonly #file: URL

  constructor(repositoryUrl: string) {
    const file = addressInRepository(repositoryUrl, 'database_v1.jsonl')
    if (!file) throw new TypeError(`"${repositoryUrl}" is no address of a repository`)
    // `addressInRepository` clears the hash and the credentials but leaves the query, so that goes
    // here: a path `/db/` with `?x=1` becomes `/db/database_v1.jsonl`.
    file.search = ''
    this.#file = file
  }

  /** Settles when the server has answered; the objects come as they are read. */
  async fetchDatabase(): Promise<AsyncIterable<OpenHeadphonesDbObject>> {
    const { href } = this.#file
    const end = new AbortController()
    const limit = durationText(longestRequest)
    // Limits the wait for the head alone. `finally` cancels it before the body is read, and from
    // there `whileItFlows` sets its own limit on the same controller.
    const timer = clock.after(longestRequest, () =>
      end.abort(new TimeoutError(`Request to ${href} timed out after ${limit}`)),
    )
    try {
      const request = await createHttpClient().open('GET', this.#file, end.signal)
      const { status, body } = await request.send()
      if (status === 404) throw new DatabaseFileNotFoundException(`url=${href}`)
      if (status >= 400) throw new UnableToLoadDatabaseFileException(`url=${href}`)
      // Calling the generators runs none of their code yet. What goes wrong in the body therefore
      // surfaces in the caller's loop and not in the `catch` below.
      return objectsIn(jsonLinesIn(whileItFlows(body, end)))
    } catch (error) {
      // A second `abort` doesn't replace the first reason. After a timeout the `TimeoutError` is
      // thrown and not the failure it caused in the request; otherwise the reason becomes `error`
      // itself, and the transfer of an unwanted body is ended.
      end.abort(error)
      throw end.signal.reason
    } finally {
      timer.cancel()
    }
  }
}

/**
 * Passes the chunks on unchanged. The limit holds for each gap between chunks and not for the
 * whole: a download of ten minutes is fine if no chunk takes more than 30 seconds to come.
 */
async function* whileItFlows(body: AsyncIterable<Uint8Array>, end: AbortController) {
  const watch = () =>
    clock.after(longestSilence, () =>
      end.abort(new TimeoutError(`Nothing came for ${durationText(longestSilence)}`)),
    )
  let timer = watch()
  try {
    for await (const chunk of body) {
      // `yield` returns only when the next chunk is asked for, so the timer rests while this one
      // is parsed. Slow processing doesn't count as silence.
      timer.cancel()
      yield chunk
      timer = watch()
    }
  } catch (error) {
    throw end.signal.aborted ? end.signal.reason : error
  } finally {
    // Runs also when the consumer stops early, so that no timer is left behind to abort later.
    timer.cancel()
  }
}

/** The objects of a text with one in each line. Lines may be blank. */
async function* jsonLinesIn(chunks: AsyncIterable<Uint8Array>): AsyncGenerator<object> {
  // One decoder serves all chunks, because a character of several bytes may be cut between two of
  // them; `stream: true` holds its first bytes back. With `fatal`, malformed UTF-8 throws instead
  // of turning into replacement characters.
  const decoder = new TextDecoder('utf-8', { fatal: true })
  let rest: string[] = []
  for await (const chunk of chunks) {
    // The first piece ends the line begun earlier, and each further one starts a new line. Chunks
    // `{"a"` and `:1}\n{"b"` yield `{"a":1}` and leave `{"b"` in `rest`.
    const [first = '', ...others] = decoder.decode(chunk, { stream: true }).split('\n')
    rest.push(first)
    for (const other of others) {
      yield* jsonObjectIn(rest.join(''))
      rest = [other]
    }
  }
  // The last line needs no newline after it. The closing `decode()` throws if the file ends in the
  // middle of a character.
  yield* jsonObjectIn(rest.join('') + decoder.decode())
}

function* jsonObjectIn(line: string): Generator<object> {
  const text = line.trim()
  if (text === '') return
  let value: unknown
  try {
    value = JSON.parse(text)
    // Thrown inside the `try`, so that valid JSON such as `[1]`, `3` or `null` fails with the same
    // exception as broken JSON.
    if (typeof value !== 'object' || value === null || Array.isArray(value))
      throw new TypeError('A line holds something else than an object')
  } catch (error) {
    throw new InvalidJsonLDatabaseFileException(reportOf(error))
  }
  yield value
}

/**
 * A single line that doesn't fit ends the whole load; none is skipped.
 */
async function* objectsIn(lines: AsyncIterable<object>): AsyncGenerator<OpenHeadphonesDbObject> {
  for await (const line of lines) {
    let object: OpenHeadphonesDbObject
    try {
      object = openHeadphonesDbObjectFromJson(line)
    } catch (error) {
      throw new InvalidJsonSchemaException(reportOf(error))
    }
    yield object
  }
}

// — Loading —

/** How long each step has taken, in milliseconds. */
export interface TarnOpenHeadphonesDatabaseLoadingReport {
  readonly proxyInstantiation: number
  readonly fetchRequest: number
  readonly dataProcessing: number
  readonly indexBuilding: number
  readonly fullDataLoad: number
}

export interface LoadedDatabase {
  readonly database: TarnOpenHeadphonesDatabase
  readonly report: TarnOpenHeadphonesDatabaseLoadingReport
}

/** Reads a whole repository. Run it in a thread of its own. */
export const loadHeadphonesDatabase = threadFunction(
  import.meta.url,
  'loadHeadphonesDatabase',
  async (repositoryUrl: string): Promise<LoadedDatabase> => {
    const start = clock.elapsed()
    const proxy = new TarnOpenHeadphonesDatabaseProxy(repositoryUrl)
    const made = clock.elapsed()
    const objects = await proxy.fetchDatabase()
    const answered = clock.elapsed()
    const vendors: Vendor[] = []
    const products: Product[] = []
    const equalizers: Equalizer[] = []
    // This loop drives the whole chain, so `dataProcessing` includes the download of the body,
    // while `fetchRequest` ends with the head of the answer.
    for await (const { type, object } of objects) {
      if (type === 'vendor') vendors.push(object)
      else if (type === 'product') products.push(object)
      else equalizers.push(object)
    }
    const read = clock.elapsed()
    const database = new TarnOpenHeadphonesDatabase(vendors, products, equalizers)
    const end = clock.elapsed()
    const report = {
      proxyInstantiation: made - start,
      fetchRequest: answered - made,
      dataProcessing: read - answered,
      indexBuilding: end - read,
      fullDataLoad: end - start,
    }
    return { database, report }
  },
)

/** `total`: the milliseconds until the database was here, the way between the threads included. */
export function generateReport({ database, report }: LoadedDatabase, total: number): string {
  // The overhead is what the loader itself didn't measure: a `total` of 1200 with a `fullDataLoad`
  // of 1000 leaves 200.
  const { vendors, products, equalizerCount } = database
  const lines = [
    '== Tarn Open Headphones Database loading report ==',
    `vendorCount: ${vendors.length} | productCount: ${products.length} | equalizerCount: ${equalizerCount}`,
    `proxy instantiation: ${durationText(report.proxyInstantiation)}`,
    `fetch db request: ${durationText(report.fetchRequest)}`,
    `data processing: ${durationText(report.dataProcessing)}`,
    `db index building: ${durationText(report.indexBuilding)}`,
    `full data load: ${durationText(report.fullDataLoad)}`,
    `isolate overhead: ${durationText(total - report.fullDataLoad)}`,
    `total time: ${durationText(total)}`,
    '='.repeat(50),
  ]
  return lines.map(line => `${line}\n`).join('')
}
