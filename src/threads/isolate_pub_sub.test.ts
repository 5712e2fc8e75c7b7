/*
 * Checks the topic broker together with the client base class beneath it: order of requests,
 * subscriptions and the ways a worker can start, die or be ended. Most tests go through `pubSub`,
 * which runs its broker in another thread; one uses the broker class directly. The client is made
 * before each test but not started, since some tests need the time before the start.
 */
import { firstValueFrom, lastValueFrom, take, toArray } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ThreadEndedError } from '#platform/threads/call.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { MetadataRepo } from '#src/tasks/metadata_repo.ts'
import { IsolateTerminatedException } from './gen_isolate_client.ts'
import { IsolatePubSub, IsolatePubSubIsolate } from './isolate_pub_sub.ts'
import { abandonBroker, answerQuestions } from './testing/workers.ts'

let pubSub: IsolatePubSub
beforeEach(() => {
  pubSub = new IsolatePubSub()
  // A busy machine may need more than the second that a broker has for its end.
  Reflect.set(pubSub, 'endLimit', 10_000)
})
// Also runs after tests that have ended the client themselves: a second call returns at once.
afterEach(() => pubSub.terminate())

test('what is asked before the worker is ready reaches it in order', async () => {
  expect(() => pubSub.isolateSendPort).toThrow('IsolatePubSub is not running')
  // Subscribes at once, so this request is first in the line that waits for the worker. Behind the
  // publishing it would miss numbers, as the broker keeps nothing for later listeners.
  const numbers = firstValueFrom(pubSub.subscribe('number').pipe(take(3), toArray()))
  for (const number of [1, 2, 3]) void pubSub.publish('number', number)
  await pubSub.start()
  expect(await numbers).toEqual([1, 2, 3])
})

test('threads hear each other by topics', async () => {
  await pubSub.start()
  const answers: unknown[] = []
  pubSub.subscribe('answer').subscribe(answer => answers.push(answer))
  const other = await Isolate.spawn(answerQuestions.with(pubSub.isolateSendPort))
  // Questions are held back until the other thread has reported, since one without a listener is
  // lost.
  await vi.waitFor(() => expect(answers).toEqual(['ready']))
  await pubSub.publish('nobody listens')
  for (const question of ['who', 'why']) await pubSub.publish('question', question)
  await vi.waitFor(() => expect(answers).toEqual(['ready', 'who!', 'why!']))
  other.kill()
})

test('subscriptions end when they are cancelled, and with their client or the broker', async () => {
  await pubSub.start()
  const attached = IsolatePubSub.fromIsolateSendPort(pubSub.isolateSendPort)
  // Gives the last element of a stream, or 'ended' when it completes without one.
  const endOf = (client: IsolatePubSub, topic: string) =>
    lastValueFrom(client.subscribe(topic), { defaultValue: 'ended' })
  // The first two share one place in the topic, as they have the same client id. The attached
  // client has its own, so cancelling 'a' for `pubSub` leaves it untouched.
  const [cancelled, again, retired, kept] = [
    endOf(pubSub, 'a'),
    endOf(pubSub, 'a'),
    endOf(attached, 'a'),
    endOf(pubSub, 'b'),
  ]
  pubSub.cancelSubscription('a')
  expect(await Promise.all([cancelled, again])).toEqual(['ended', 'ended'])
  attached.retireAndCancelAllSubscriptions()
  expect(await retired).toBe('ended')
  expect(await endOf(attached, 'b')).toBe('ended')

  // An attached client has no worker of its own to end, so the broker goes on and the next message
  // arrives.
  await attached.terminate()
  await pubSub.publish('b', 'still here')
  await pubSub.terminate()
  expect(await kept).toBe('still here')
  await expect(pubSub.publish('b')).rejects.toThrow(IsolateTerminatedException)
})

test('a topic is forgotten with its last listener', () => {
  const broker = new IsolatePubSubIsolate()
  const listen = (clientId: string) => broker.subscribe('a', clientId).subscribe()
  // Unsubscribing the first 'x' leaves its shared subject observed, the second removes client 'x',
  // and 'y' still holds the topic until the last round.
  const listeners = [listen('x'), listen('x'), listen('y')]
  for (const listener of listeners) {
    expect(broker.topics.size).toBe(1)
    listener.unsubscribe()
  }
  listen('x')
  // Completing the subject runs the listener's teardown, which calls this method again from
  // within. It therefore has to bear entries that are already gone.
  broker.cancelSubscription('a', 'x')
  expect(broker.topics.size).toBe(0)
})

test('when a worker dies its callers fail, and the next request has a new one', async () => {
  await pubSub.start()
  const { thread } = pubSub.isolateSendPort
  const subscribed = lastValueFrom(pubSub.subscribe('a'))
  // The broker answers this after the subscription has reached it, so the kill hits a stream that
  // is under way.
  await pubSub.catchUp()
  new Isolate(thread, '').kill()
  await expect(subscribed).rejects.toThrow(ThreadEndedError)
  // Tried repeatedly: until the client has heard of the death, it still sends to the old port.
  // Then it forgets the port, and the next request starts a worker.
  await vi.waitFor(() => pubSub.publish('a'))
  expect(pubSub.isolateSendPort.thread).not.toBe(thread)
})

test('a worker that fails to start fails those who wait for it', async () => {
  const repo = new MetadataRepo()
  const waiting = repo.getMetadataObject('album', 'a')
  // Keeps the rejection from counting as unhandled while the test still awaits the start.
  waiting.catch(() => {})
  const failure = 'Isolate init failed: StoreNotOpenError: No store is open in /nowhere\n'
  await expect(repo.start('/nowhere')).rejects.toThrow(failure)
  await expect(waiting).rejects.toThrow(failure)
  await repo.terminate()
})

test('a client that ends while its worker starts takes it along', async () => {
  const start = pubSub.start()
  await pubSub.terminate()
  // Resolves rather than rejects: once the thread is there, the client finds itself terminated and
  // kills it.
  await start
  expect(() => pubSub.isolateSendPort).toThrow('not running')
})

test('a worker ends with the thread that owns it', async () => {
  const answers = new ReceivePort()
  await Isolate.spawn(abandonBroker.with(answers.port))
  const broker = (await firstValueFrom(answers.messages)) as Port
  await new Promise<void>(resolve => onThreadEnd(broker.thread, resolve))
  answers.close()
})
