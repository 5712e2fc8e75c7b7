/*
 * Checks the channel code from single bytes up to whole calls. The first two tests write and read
 * values through their kinds, without a messenger, and compare bytes or expect a refusal. The last
 * two join both ends of a `MessengerStandIn`: one end asks, the other answers, and what comes back
 * must be the result, the failure, or the rejection for a call that got no answer. Their steps
 * depend on order, since handlers are set and replaced between calls.
 */
import { expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { setFailureSink } from '#common/failures.ts'
import {
  enumeration,
  flag,
  float,
  integer,
  type Kind,
  listOf,
  mapOf,
  optional,
  record,
  text,
  type ValueOf,
} from './kinds.ts'
import { MessageReader, MessageWriter } from './message_bytes.ts'
import { MessengerStandIn } from './messenger.ts'
import { MethodChannel, MissingPluginException } from './method_channel.ts'
import { ChannelError, callerOf, channelApi, operation, type Server, serve } from './operations.ts'

const Switch = enumeration('Switch', 130, ['on', 'off'])
const Row = record('Row', 149, { title: text, subtitle: optional(text), state: Switch })
const Screen = record('Screen', 150, { rows: listOf(Row), width: float, tags: mapOf(integer) })

function bytesOf<Value>(kind: Kind<Value>, value: Value): number[] {
  const out = new MessageWriter()
  kind.write(out, value)
  return [...out.result]
}

const read = <Value>(kind: Kind<Value>, ...bytes: number[]): Value =>
  kind.read(new MessageReader(Uint8Array.from(bytes)))

test('values travel in the bytes that the other end of the phone expects', () => {
  // Type 4 and eight bytes, lowest first. Only the lowest is filled, so this works for values from
  // 0 to 255.
  const long = (value: number) => [4, value, 0, 0, 0, 0, 0, 0, 0]
  expect(bytesOf(integer, 5)).toEqual(long(5))
  expect(bytesOf(Switch, 'off')).toEqual([130, ...long(1)])
  // Record type, list type, three fields: the title as two UTF-8 bytes, a 0 for the subtitle that
  // was left out, and the member at place 0.
  expect(bytesOf(Row, { title: 'é', state: 'on' })).toEqual([149, 12, 3, 7, 2, 195, 169, 0, 130, ...long(0)])
  expect(bytesOf(text, 'a'.repeat(300)).slice(0, 4)).toEqual([7, 254, 44, 1])
  // Seven zeros follow the type so that the number starts at byte 8; its own eight bytes end in
  // 137, 64.
  expect(bytesOf(float, 800)).toEqual([6, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 137, 64])

  const screen: ValueOf<typeof Screen> = {
    rows: [
      { title: 'One', subtitle: 'Uno', state: 'off' },
      { title: '二', state: 'on' },
    ],
    width: 0.5,
    tags: new Map([['a', -1]]),
  }
  expect(read(Screen, ...bytesOf(Screen, screen))).toEqual(screen)
  // A thousand rows need the two-byte size and make the writer's buffer grow several times; the
  // changing title lengths shift where each row starts.
  const rows = Array.from({ length: 1000 }, (_, number) => ({ title: 'a'.repeat(number % 7), state: 'off' }))
  const longScreen = { rows, width: 1, tags: new Map() } as ValueOf<typeof Screen>
  expect(read(Screen, ...bytesOf(Screen, longScreen))).toEqual(longScreen)
  expect(read(integer, 3, 255, 255, 255, 255), 'the short form').toBe(-1)
  // None may stand alone or behind the enumeration's type byte; `optional` takes both.
  expect([read(optional(Switch), 0), read(optional(Switch), 130, 0)]).toEqual([undefined, undefined])
  // The fourth field is passed over without its kind, so it doesn't matter that `Switch` has no
  // member 7.
  expect(read(Row, 149, 12, 4, 7, 0, 0, 130, ...long(1), 130, ...long(7)), 'a field too many').toEqual({
    title: '',
    subtitle: undefined,
    state: 'off',
  })
})

test('what makes no sense is refused', () => {
  // A valid `on`, so that the rows below fail only for the reason they are named after.
  const member = [130, 4, 0, 0, 0, 0, 0, 0, 0, 0]
  const cases: [string, Kind<unknown>, number[]][] = [
    ['a member that there isn’t', Switch, [130, 4, 2, 0, 0, 0, 0, 0, 0, 0]],
    ['an integer for a float', float, [4, 1, 0, 0, 0, 0, 0, 0, 0]],
    ['too few fields', Row, [149, 12, 2, 7, 0, 0]],
    ['none where something must be', Row, [149, 12, 3, 0, 0, ...member]],
    ['a type without a member', Switch, [130, 0]],
    ['another record', Row, [150, 12, 3, 7, 0, 0, ...member]],
    ['a text that ends too early', text, [7, 5, 65]],
    ['a list longer than its message', listOf(flag), [12, 255, 255, 255, 255, 255, 1]],
    ['an unknown type', optional(text), [99]],
  ]
  for (const [what, kind, bytes] of cases) expect(() => read(kind, ...bytes), what).toThrow()
})

const CarApi = channelApi('test_car.CarApi', {
  rowsOf: operation([text, optional(Switch)], listOf(Row)),
  ring: operation([]),
})

test('a call comes back with its result, its failure, or the news that nobody is there', async () => {
  const messenger = new MessengerStandIn()
  const car = callerOf(messenger, CarApi)
  const unanswered = {
    code: 'channel-error',
    message: `Unable to establish connection on channel: "${CarApi.name}.ring".`,
  }
  await expect(car.ring()).rejects.toMatchObject(unanswered)

  let rings = 0
  const server: Server<typeof CarApi> = {
    // An `undefined` state travels as none and is read as `undefined`, so the default applies on
    // this side.
    rowsOf: async (id, state = 'on') => {
      // The `Double` keeps 2 a floating-point number on the way; a bare 2 would travel as an
      // integer.
      if (id === 'busy') throw new ChannelError('busy', undefined, [1, new Double(2)])
      if (id === 'broken') throw new RangeError('no such row')
      return [{ title: id, state }]
    },
    ring: () => {
      rings++
    },
  }
  serve(messenger.otherEnd, CarApi, server)
  expect(await car.rowsOf('home', 'off')).toEqual([{ title: 'home', subtitle: undefined, state: 'off' }])
  // An operation without a result answers with an empty list, which differs from no answer: that
  // would reject.
  expect(await car.ring()).toBeUndefined()
  expect(rings).toBe(1)
  await expect(car.rowsOf('busy', undefined)).rejects.toMatchObject({
    code: 'busy',
    details: [1, new Double(2)],
  })
  await expect(car.rowsOf('broken', undefined)).rejects.toMatchObject({
    code: 'error',
    message: 'RangeError: no such row',
  })

  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  // One argument where two are asked for: reading fails before the server is called, so the
  // messenger reports it and the sender gets no answer.
  expect(await messenger.send(`${CarApi.name}.rowsOf`, Uint8Array.from([12, 1, 1]))).toBeUndefined()
  setFailureSink(undefined)
  expect(failures).toHaveLength(1)

  // Without a server the handlers are removed, and the call fails as it did at the start.
  serve(messenger.otherEnd, CarApi, undefined)
  await expect(car.ring()).rejects.toMatchObject(unanswered)
})

test('a method channel carries calls by name in both directions', async () => {
  const messenger = new MessengerStandIn()
  const ours = new MethodChannel('test', messenger)
  const theirs = new MethodChannel('test', messenger.otherEnd)
  await expect(ours.invoke('ask')).rejects.toThrow(MissingPluginException)
  theirs.setHandler((method, argument) => {
    if (method === 'ask') return { asked: argument, none: undefined }
    if (method === 'fail') throw new ChannelError('code', 'why')
    throw new MissingPluginException(method)
  })
  // Each end keeps its own handlers, so both can use the channel name `test`.
  ours.setHandler(method => method === 'are you there')
  // A plain object travels as a map and comes back as a `Map`, with its `undefined` entry kept.
  expect(await ours.invoke('ask', [1, 'two', true])).toEqual(
    new Map<string, unknown>([
      ['asked', [1, 'two', true]],
      ['none', undefined],
    ]),
  )
  await expect(ours.invoke('fail')).rejects.toMatchObject({ code: 'code', message: 'why' })
  await expect(ours.invoke('other')).rejects.toThrow(MissingPluginException)
  expect(await theirs.invoke('are you there')).toBe(true)
})
