import { afterEach, expect, test, vi } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { FakePage } from '#toolkit/testing/fake_page.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { ScreenMount } from '../screen_mount.ts'
import { givenServer } from '../testing/test_server.ts'
import { DrellLumoStreamTokens } from './stream_tokens.ts'

const app = givenTestApp()
const tree = new ScreenTree()
const page = new FakePage(tree)
const { ask, send } = givenServer(() => [new ScreenMount(tree)])
const leave = new AbortController()
afterEach(() => tree.disconnect(page))

interface StreamEvent {
  name: string
  data: Record<string, unknown>
}

/** Gives the events as they come. A stream that nobody reads would end when Node collects its waste. */
async function follow(path = '/stream', init: RequestInit = {}): Promise<StreamEvent[]> {
  const { status, body } = await send('GET', path, { ...init, signal: leave.signal })
  if (status !== 200) throw new Error(`refused with ${status}`)
  const events: StreamEvent[] = []
  const read = async () => {
    let text = ''
    for await (const chunk of body!.pipeThrough(new TextDecoderStream())) {
      const parts = (text + chunk).split('\n\n')
      text = parts.pop()!
      for (const part of parts) {
        const [, name, data] = /^event: (.*)\ndata: (.*)$/.exec(part)!
        events.push({ name: name!, data: JSON.parse(data!) })
      }
    }
  }
  read().catch(() => {})
  return events
}

const show = (jpeg: string) => {
  page.answers.smallPicture = { width: 370, height: 800, jpeg }
}
const picturesIn = (events: StreamEvent[]) =>
  events.filter(({ name }) => name === 'frame').map(({ data }) => data.jpeg)
/** Lets time pass until it is so. */
const until = (check: () => void) =>
  vi.waitFor(async () => {
    await app.time.advance(250)
    check()
  })

test('who follows a recording gets each new picture once, and hears that the screen has changed', async () => {
  tree.connect(page)
  show('one')
  const events = await follow()
  expect(await ask('POST', '/capture/start?max=2')).toEqual([200, { recording: true }])
  await until(() => expect(picturesIn(events)).toEqual(['one']))
  expect(events[0]).toEqual({
    name: 'connected',
    data: { message: 'SSE stream established', filter: null },
  })
  await app.time.advance(1000)
  const late = await follow()
  await until(() => expect(picturesIn(late)).toEqual(['one']))
  expect(await ask('GET', '/capture/status')).toEqual([200, { recording: true, frames: 1 }])

  show('two')
  await until(() => expect(picturesIn(events)).toEqual(['one', 'two']))
  show('three')
  await until(() => expect(events.at(-1)?.name).toBe('heartbeat'))
  expect(picturesIn(events)).toEqual(['one', 'two'])
  expect(await ask('POST', '/capture/stop')).toEqual([200, { recording: false, frames: 2 }])
  expect(events.filter(({ name }) => name === 'data')).toMatchObject([
    { data: { invalidation: true } },
    { data: { invalidation: true } },
  ])
})

test('a page that hangs holds up nobody, and is asked once; a late picture counts', async () => {
  tree.connect(page)
  delete page.answers.smallPicture
  const events = await follow()
  page.sent.length = 0
  await ask('POST', '/capture/start')
  await until(() => expect(events.at(-1)?.name).toBe('heartbeat'))
  const [question, ...others] = page.sent.filter(message => message.type === 'ask')
  expect(others).toEqual([])
  const value = { width: 370, height: 800, jpeg: 'late' }
  tree.receive({ type: 'answer', number: question!.number, value })
  await until(() => expect(picturesIn(events)).toEqual(['late']))
})

test('five can follow, with the token or with one that opens a stream once', async () => {
  const [, authorized] = await ask('POST', '/stream/authorize')
  const { url } = authorized as { url: string }
  await follow(url, { headers: {} })
  await expect(follow(url, { headers: {} })).rejects.toThrow('refused with 401')
  for (let count = 0; count < 4; count++) await follow()
  const refused = await send('GET', '/stream')
  expect([refused.status, refused.headers.get('retry-after'), await refused.text()]).toEqual([503, '10', ''])
  leave.abort()
})

test('tokens for streams are few and short-lived', async () => {
  const tokens = new DrellLumoStreamTokens()
  const [first, second, ...others] = Array.from({ length: 33 }, () => tokens.issue().token)
  expect([first, second, second].map(token => tokens.consume(token!))).toEqual([false, true, false])
  await app.time.advance(30_000)
  expect(tokens.consume(others[0]!)).toBe(true)
  await app.time.advance(1)
  expect(tokens.consume(others[1]!)).toBe(false)
})
