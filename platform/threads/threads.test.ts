import { firstValueFrom, take, toArray } from 'rxjs'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { callThread, ThreadEndedError } from './call.ts'
import { NotSendableError, ThreadFunction } from './codec.ts'
import { Isolate, type IsolateOptions } from './isolate.ts'
import { heapUsages } from './keeper.ts'
import { Port, ReceivePort } from './port.ts'
import { portNames } from './port_names.ts'
import * as entries from './testing/isolate_entries.ts'

const { Album, RefusedError } = entries

const started: Isolate[] = []
const ports: ReceivePort[] = []

function openPort(): ReceivePort {
  const port = new ReceivePort()
  ports.push(port)
  return port
}

async function spawn(entry: ThreadFunction<[], unknown>, options?: IsolateOptions): Promise<Isolate> {
  const isolate = await Isolate.spawn(entry, options)
  started.push(isolate)
  return isolate
}

const next = (port: ReceivePort) => firstValueFrom(port.messages)
const nextOf = (port: ReceivePort, count: number) =>
  firstValueFrom(port.messages.pipe(take(count), toArray()))

afterEach(() => {
  for (const isolate of started.splice(0)) isolate.kill()
  for (const port of ports.splice(0)) port.close()
})

describe('with one isolate', () => {
  let isolate: Isolate
  beforeEach(async () => {
    isolate = await spawn(entries.stay)
  })

  test('values come back as they were, with their classes', async () => {
    const album = new Album('Ørnen', ['a', 'b'])
    const value = {
      album,
      again: [album],
      duration: new Double(3),
      id: 2n ** 60n,
      at: new Date(5),
      bytes: new Uint8Array([1, 2]),
      text: Buffer.from('text'),
      byKey: new Map([['x', new Set([new Album('y', [])])]]),
      port: new Port(3, 4),
      work: entries.joined.with('c'),
      nothing: undefined,
      self: undefined as unknown,
    }
    value.self = value
    const copy = (await callThread(isolate.thread, entries.identity, value)) as typeof value
    expect(copy).toStrictEqual(value)
    expect(copy.album.label).toBe('Ørnen (2)')
    expect(copy.again[0]).toBe(copy.album)
    expect(copy.work.run('d')).toBe('cd')
  })

  test('errors come back with class, fields and cause', async () => {
    const error = await callThread(isolate.thread, entries.refuse).catch(error => error)
    expect(error).toBeInstanceOf(RefusedError)
    expect(error).toMatchObject({ message: 'No', name: 'RefusedError', code: 7 })
    expect(error.cause).toBeInstanceOf(TypeError)
    expect(error.stack).toContain('isolate_entries.ts')
  })

  test('what can not be sent fails at the sender', async () => {
    class Unknown {}
    const { port } = openPort()
    expect(() => port.send([new Unknown()])).toThrow(NotSendableError)
    expect(() => port.send({ action: () => {} })).toThrow(NotSendableError)
    await expect(callThread(isolate.thread, entries.answerUnsendable)).rejects.toThrow('another thread')
    const strange = Object.assign(new Error('strange'), { socket: new Unknown() })
    await expect(callThread(isolate.thread, entries.identity, strange)).rejects.toThrow(NotSendableError)
  })

  test('a call fails when the other side does not know the function or its module', async () => {
    const missing = (module: string) => new ThreadFunction<[], void>(module, 'missing', [])
    await expect(callThread(isolate.thread, missing(entries.stay.module))).rejects.toThrow(
      'no function "missing"',
    )
    await expect(callThread(isolate.thread, missing('file:///nowhere.ts'))).rejects.toThrow('nowhere.ts')
  })

  test('a call fails when its thread ends, and at once afterwards', async () => {
    const waiting = callThread(isolate.thread, entries.never)
    isolate.kill()
    await expect(waiting).rejects.toThrow(ThreadEndedError)
    await expect(callThread(isolate.thread, entries.identity, 1)).rejects.toThrow(ThreadEndedError)
  })

  test('names are found from every thread, and taken only once', async () => {
    const [first, second] = [openPort().port, openPort().port]
    expect(portNames.register('bridge', first)).toBe(true)
    expect(portNames.register('bridge', second)).toBe(false)
    expect(await callThread(isolate.thread, entries.lookUp, 'bridge')).toEqual(first)
    expect(portNames.remove('bridge')).toBe(true)
    expect(portNames.remove('bridge')).toBe(false)
    expect(await callThread(isolate.thread, entries.lookUp, 'bridge')).toBeUndefined()
  })

  test('two isolates talk with each other while the main thread is busy', async () => {
    const other = await spawn(entries.stay)
    await callThread(isolate.thread, entries.callFromThere, other.thread)
    const answer = callThread(isolate.thread, entries.callFromThere, other.thread)
    entries.block.run(50)
    expect(await answer).toBe('ab')
  })
})

test('messages keep their order, also when one brings a module that must be loaded first', async () => {
  const inbox = openPort()
  const isolate = await spawn(entries.stay)
  const { module } = entries.stay
  const sendLate = new ThreadFunction<[Port], void>(new URL('./late_records.ts', module).href, 'sendLate', [])
  await callThread(isolate.thread, sendLate, inbox.port)
  const [late, after] = await nextOf(inbox, 2)
  expect(late).toMatchObject({ number: 21, doubled: 42 })
  expect(after).toBe('after')
})

test('messages wait until someone listens, and none is lost between two listeners', async () => {
  const inbox = openPort()
  const isolate = await spawn(entries.echo.with(inbox.port), { debugName: 'echo' })
  const port = (await next(inbox)) as Port
  expect(port.thread).toBe(isolate.thread)
  for (let number = 0; number < 5; number++) port.send(number)
  expect(await next(inbox)).toBe(0)
  expect(await nextOf(inbox, 4)).toEqual([1, 2, 3, 4])
})

describe('the end of an isolate', () => {
  test('is told after its last message, when it exits and when it has no more to do', async () => {
    for (const thenExit of [true, false]) {
      const inbox = openPort()
      await Isolate.spawn(entries.sendBurst.with(inbox.port, 1000, thenExit), { exitPort: inbox.port })
      const messages = await nextOf(inbox, 1001)
      expect(messages).toEqual([...Array(1000).keys(), undefined])
    }
  })

  test('sends the last exit message set for a port, also when it is killed at work', async () => {
    const [told, cancelled] = [openPort(), openPort()]
    const isolate = await spawn(entries.stay, { exitPort: cancelled.port })
    await callThread(isolate.thread, entries.sendOnExitFromThere, told.port)
    isolate.cancelSendOnExit(cancelled.port)
    void callThread(isolate.thread, entries.block, 60_000).catch(() => {})
    isolate.kill()
    expect(await next(told)).toBe('leave')
    cancelled.port.send('nothing before')
    expect(await next(cancelled)).toBe('nothing before')
  })

  test('before the next event lets the present one finish, and no other begin', async () => {
    const [inbox, exit] = [openPort(), openPort()]
    const isolate = await spawn(entries.stay, { exitPort: exit.port })
    const working = callThread(isolate.thread, entries.block, 100)
    const queued = callThread(isolate.thread, entries.sendBurst, inbox.port, 1, false)
    const outcome = Promise.allSettled([working, queued])
    await new Promise(resolve => setTimeout(resolve, 20))
    isolate.kill('beforeNextEvent')
    expect((await outcome).map(result => result.status)).toEqual(['fulfilled', 'rejected'])
    await next(exit)
  })

  test('does not end the isolates that it started', async () => {
    const exit = openPort()
    const parent = await spawn(entries.stay)
    const child = await callThread(parent.thread, entries.spawnAnother, exit.port)
    started.push(child)
    expect(child.debugName).toBe('child')
    parent.kill()
    await expect(callThread(parent.thread, entries.identity, 1)).rejects.toThrow(ThreadEndedError)
    expect(await callThread(child.thread, entries.identity, 1)).toBe(1)
    child.kill()
    expect(await next(exit)).toBeUndefined()
  })
})

describe('errors that nothing catches', () => {
  test('are reported, and the isolate goes on', async () => {
    const errors = openPort()
    const isolate = await spawn(entries.failUncaught, { errorPort: errors.port })
    const reports = (await nextOf(errors, 2)) as [string, string][]
    expect(reports.map(([text]) => text).sort()).toEqual(['Error: rejected', 'Error: thrown'])
    expect(reports[0]?.[1]).toContain('isolate_entries.ts')
    expect(await callThread(isolate.thread, entries.identity, 1)).toBe(1)
  })

  test('end it when that was asked for', async () => {
    const [errors, exit] = [openPort(), openPort()]
    const options = { errorPort: errors.port, exitPort: exit.port, errorsAreFatal: true }
    await Isolate.spawn(entries.refuse, options)
    expect(await next(errors)).toMatchObject([
      'RefusedError: No',
      expect.stringContaining('isolate_entries.ts'),
    ])
    await next(exit)
  })
})

test('the memory of each thread is known, but for those that end meanwhile', async () => {
  await spawn(entries.stay, { debugName: 'stays' })
  const ending = await spawn(entries.stay, { debugName: 'ends' })
  ending.kill()
  const usages = await heapUsages()
  // That one may still have answered.
  const names = usages.map(({ debugName }) => debugName).filter(name => name !== 'ends')
  expect(names).toEqual(['main', 'stays'])
  expect(usages.every(({ used, capacity }) => 0 < used && used <= capacity)).toBe(true)
})

test('an isolate whose entry can not be loaded fails to start and ends', async () => {
  const exit = openPort()
  const entry = new ThreadFunction<[], void>('file:///nowhere.ts', 'entry', [])
  await expect(Isolate.spawn(entry, { exitPort: exit.port })).rejects.toThrow('nowhere.ts')
  await next(exit)
})
