/*
 * Runs loading and browsing of a headphone database against real HTTP servers on this machine, one
 * for each answer to be tried. Small builders write the lines of a database file, a test serves
 * them whole, in pieces or broken, and then looks at the resulting database, the kind of error or
 * the closed connection. Servers and the replaced clock enter their undoing in a shared list,
 * which is worked off after each test.
 */
import { once } from 'node:events'
import { createServer, type RequestListener, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { TarnOpenHeadphonesDatabaseBrowser } from './open_headphones_database_browser.ts'
import {
  DatabaseFileNotFoundException,
  InvalidJsonLDatabaseFileException,
  InvalidJsonSchemaException,
  loadHeadphonesDatabase,
  UnableToLoadDatabaseFileException,
} from './open_headphones_repository.ts'
import { TarnOpenHeadphonesDatabaseManager } from './tarn_open_headphones_database_manager.ts'

const endings: (() => void)[] = []
// Taking the entries out as they are read leaves an empty list for the next test, so nothing is
// ended twice.
afterEach(() => {
  for (const end of endings.splice(0)) end()
})

async function serve(answer: RequestListener): Promise<string> {
  // Port 0 lets the system pick a free one, which the returned address then names.
  const server = createServer(answer).listen(0, '127.0.0.1')
  // Entered before the wait, so the server is closed even if that fails. Closing alone would leave
  // connections with an unfinished answer open, and some tests never finish theirs.
  endings.push(() => {
    server.close()
    server.closeAllConnections()
  })
  // The server has no port to ask for until it listens.
  await once(server, 'listening')
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const product = (id: string, vendor_id: string) =>
  JSON.stringify({
    type: 'product',
    id,
    data: {
      vendor_id,
      name: `Model ${id}`,
      type: 'headphones',
      subtype: 'in_ear',
      line_art_96x64_png: `/${id}.png`,
    },
  })
const vendor = (id: string) =>
  JSON.stringify({ type: 'vendor', id, data: { name: `Hörer ${id}`, logo: '/logos/a b.png' } })
const equalizer = (id: string, product_id: string) =>
  JSON.stringify({
    type: 'eq',
    id,
    data: { product_id, author: 'Ada', type: 'parametric_eq', parameters: { gain_db: -3, bands: [] } },
  })

test('a database is read from its lines, however they arrive, and kept for a while', async () => {
  const asked: (string | undefined)[] = []
  // Deliberately untidy: a Windows line end, an empty line, no line end after the last record, and
  // product 1 ahead of its vendor b. The reader has to cope with each of these.
  const file = `${product('1', 'b')}\r\n\n${vendor('a')}\n${vendor('b')}\n${product('2', 'a')}\n${product('3', 'b')}\n${equalizer('x', '1')}`
  const address = await serve(({ url }, response) => {
    asked.push(url)
    const bytes = Buffer.from(file)
    // The second part begins in the middle of a letter.
    const middle = bytes.indexOf('ö') + 1
    response.write(bytes.subarray(0, middle))
    // The pause makes the halves arrive apart. Decoded each on its own, they would spoil the ö in
    // the name of vendor a, which is compared below.
    setTimeout(() => response.end(bytes.subarray(middle)), 20)
  })
  const manager = new TarnOpenHeadphonesDatabaseManager({ cacheLifetime: 300_000 })
  const browser = new TarnOpenHeadphonesDatabaseBrowser()
  expect(() => browser.browseVendors()).toThrow('')
  browser.database = await manager.loadDatabase(`${address}/presets//?key=1`, false)
  // The slashes and the query at the end don't make it another repository: the same object comes
  // back, and the server sees two requests for three loads.
  expect(await manager.loadDatabase(`${address}/presets`, false)).toBe(browser.database)
  await manager.loadDatabase(address, true)
  expect(asked).toEqual(['/presets/database_v1.jsonl', '/database_v1.jsonl'])

  const idsOf = (objects: readonly { id: string }[]) => objects.map(({ id }) => id).join('')
  expect(idsOf(browser.browseVendors())).toBe('ab')
  expect(idsOf(browser.browseProductsByVendorId('b'))).toBe('13')
  expect([browser.vendorEqualizerCount('b'), browser.vendorEqualizerCount('a')]).toEqual([1, 0])
  // Product 1 comes first in the file and belongs to b, so b leads here, although vendor a is
  // listed before it.
  const found = browser.filterVendorProducts(() => true)
  expect(found.map(({ vendor, products }) => `${vendor.name}: ${idsOf(products)}`)).toEqual([
    'Hörer b: 13',
    'Hörer a: 2',
  ])
  // A name and password in the repository's address must not get into a picture's address, while
  // the query has to stay. The logo's leading slash still leads below /p.
  const withName = address.replace('//', '//ada:secret@')
  const logo = TarnOpenHeadphonesDatabaseBrowser.getVendorLogoUrl(`${withName}/p/?key=1`, found[0]!.vendor)
  expect(logo).toBe(`${address}/p/logos/a%20b.png?key=1`)
})

// The list is valid JSON but no record, and the radio is a record of no known type, so the two
// fail with different errors.
test.for<[string, RequestListener, new (message: string) => Error]>([
  ['no file', (_, response) => response.writeHead(404).end(), DatabaseFileNotFoundException],
  ['a broken server', (_, response) => response.writeHead(500).end(), UnableToLoadDatabaseFileException],
  ['a web page', (_, response) => response.end('<html>'), InvalidJsonLDatabaseFileException],
  ['a list', (_, response) => response.end('[]\n'), InvalidJsonLDatabaseFileException],
  ['unknown things', (_, response) => response.end('{"type":"radio","id":"1"}'), InvalidJsonSchemaException],
  ['a file that breaks off', (_, response) => cutOff(response), Error],
])('%s is told by its kind', async ([, answer, kind]) => {
  const manager = new TarnOpenHeadphonesDatabaseManager({ cacheLifetime: 300_000 })
  await expect(manager.loadDatabase(await serve(answer), false)).rejects.toBeInstanceOf(kind)
})

function cutOff(response: ServerResponse): void {
  // Announces 1000 bytes and sends one short line, so the client can tell that the end is missing.
  // The connection is cut once that line has been handed over.
  response.writeHead(200, { 'content-length': 1000 })
  response.write(`${vendor('a')}\n`, () => response.destroy())
}

test('a repository without an end is left when nobody waits for it any more', async () => {
  // One promise tells that the answer has begun, so that the abort hits a load under way; the
  // other, that the connection was closed. If it stayed open, the last wait would never end.
  const [begun, left] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const address = await serve((_, response) => {
    response.on('close', left.resolve)
    response.write(`${vendor('a')}\n`, () => begun.resolve())
  })
  const end = new AbortController()
  const manager = new TarnOpenHeadphonesDatabaseManager({ cacheLifetime: 300_000 })
  const loaded = manager.loadDatabase(address, true, end.signal)
  await begun.promise
  end.abort()
  await expect(loaded).rejects.toThrow('ended before it answered')
  await left.promise
})

test('a server that stays silent is given up', async () => {
  const clock = new VirtualClock().install()
  endings.push(() => clock.restore())
  const held: ServerResponse[] = []
  const address = await serve((_, response) => void held.push(response))
  const load = async () => {
    // Caught at once, so that a failure during the wait below isn't reported as unhandled, and
    // turned into text to be searched.
    const outcome = loadHeadphonesDatabase.run(address).catch(String)
    await vi.waitFor(() => expect(held).toHaveLength(1))
    return { outcome, response: held.pop()! }
  }
  const silent = await load()
  await clock.advance(5000)
  expect(await silent.outcome).toContain(
    `Request to ${address}/database_v1.jsonl timed out after 0:00:05.000000`,
  )

  const stopping = await load()
  stopping.response.write('\n')
  // The line end has to arrive before the clock moves on, so that the silence after a begun answer
  // is measured and not the wait for its beginning.
  await new Promise(resolve => setTimeout(resolve, 50))
  await clock.advance(30_000)
  expect(await stopping.outcome).toContain('Nothing came for')
})
