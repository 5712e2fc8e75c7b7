/*
 * Feeds a page load its response and fragments at set times on a virtual clock, then checks what
 * comes out at the end: the logged summary, the entry for developers and the analytics event. Log
 * messages are gathered by a listener on the root logger, which keeps only those of loggers whose
 * name starts with 'page:'.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { Logger, type LogRecord } from '#src/logging/logger.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { PageLoadLogger } from './page_load_logger.ts'

let time: VirtualClock
const report = vi.spyOn(Analytics, 'report')
const messages: string[] = []
const listener = ({ message, loggerName }: LogRecord) => {
  if (loggerName.startsWith('page:')) messages.push(message)
}
beforeEach(() => {
  time = new VirtualClock().install()
  // Emptied in place, since the listener goes on adding to this same array.
  messages.length = 0
  report.mockReset()
  Logger.root.addListener(listener)
})
afterEach(() => {
  // The root logger outlives a test: a listener left on it would still collect in the next.
  Logger.root.removeListener(listener)
  time.restore()
})

/**
 * `length` is the size after unpacking, `receivedLength` the size as it came.
 */
const fragmentOf = (type: string, length: number, receivedLength: number) =>
  new ResponseFragment(
    {},
    { headers: { 'x-tarnhaus-fragment-type': [type] }, body: new Uint8Array(length), receivedLength },
  )

test('a page load is summed up when it has ended', async () => {
  const load = new PageLoadLogger('server', '/pages/album', HttpContent.fromJson({}))
  await time.advance(100)
  // The header's value must not turn up in the summary, which lists the name alone.
  load.gotHttpResponse(200, { 'content-type': 'secret' })
  await time.advance(50)
  // The two 'object.album' fragments are summed up in one line: 1000 + 300 bytes received, 3000 +
  // 500 uncompressed. In all 1900 and 5500 bytes came, shown as 2KiB and 5KiB.
  load.gotFragment(fragmentOf('object.album', 3000, 1000))
  load.gotFragment(fragmentOf('page.album.tracks', 2000, 600))
  load.gotFragment(fragmentOf('object.album', 500, 300))
  await time.advance(1850)
  load.streamComplete()
  load.end()
  // A second end changes nothing, even as an abort: one message and one report are expected.
  load.end({ abort: true })
  expect(messages).toEqual([
    `
===[ Page Load (Completed) ]=================================
HTTP Request
    Base Url: server
    Path:     /pages/album
    Data: <2 bytes>
HTTP Response:
    HTTP/1.1 200
    content-type
Fragments:
    [150ms] fragment type=page.album.tracks, data=<2000 bytes>
Object Fragments:
    object.album: 2 fragments, 1300 bytes (3500 uncompressed)
Stats:
    Received:               3 fragments, 2KiB (5KiB uncompressed)
    Time to HTTP response:  100ms
    Time to first fragment: 150ms
    Total time:             2000ms
=============================================================`,
  ])
  expect(DeveloperInfo.entries.at(-1)?.text).toBe('/pages/album: 150-2000ms, 2KiB')
  expect(report.mock.calls.map(([event]) => event.properties)).toMatchObject([
    {
      api_path: '/pages/album',
      is_failed: false,
      fragment_count: 3,
      bytes_transferred: 1900,
      fragments_json: { fragments: [{ type: 'object.album', count: 2 }, { type: 'page.album.tracks' }] },
    },
  ])
})

test('one that lasts too long has failed', async () => {
  const load = new PageLoadLogger(undefined, '/pages/home', undefined)
  await time.advance(15_000)
  // This response comes after 15,000 ms, and the report is expected to give no response time for
  // it, only the total.
  load.gotHttpResponse(200, {})
  load.end()
  expect(messages).toMatchObject([expect.stringContaining('===[ Page Load (Failed) ]=====')])
  expect(report.mock.calls.map(([event]) => event.properties)).toMatchObject([
    { is_failed: true, http_response_time_ms: undefined, total_time_ms: 15_000 },
  ])
})
