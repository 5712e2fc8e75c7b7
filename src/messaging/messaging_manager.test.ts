/*
 * Runs the messaging manager against a test cloud, a launched app and a temporary store. The task
 * runner only counts what it is given, so a test decides with `runTask` when the service hears of
 * pending actions. That makes the time between a change on the phone and the service's knowledge
 * of it visible, which is what many of the checks are about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Store } from '#platform/object_store/store.ts'
import { phoneControl } from '#platform/phone.ts'
import type { CloudServices } from '#src/connectivity/launch/cloud_services.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { givenPhoneHome, signIn } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { Message } from '#src/database/message.ts'
import { PendingMessageAction } from '#src/database/pending_message_action.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { bus } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger } from '#src/logging/logger.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { ConnectivityMessagingService } from './connectivity_messaging_service.ts'
import { MessagingManager } from './messaging_manager.ts'
import { handlePendingMessageActions } from './pending_message_actions.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()

let appStart: ConnectivityAppStart
let store: Store
let userId: string
let disposer: CoreDisposer
/** How often the task runner was to tell the service of what is pending. */
let tasks = 0

// Each test starts with an empty store, a signed-in user and no messages in the cloud. The
// function returned is the teardown: subscriptions end before the store closes, so none of them
// meets a closed store.
beforeEach(async () => {
  const opened = temporaryStore()
  store = opened.store
  disposer = new CoreDisposer(bus)
  tasks = 0
  appStart = await phoneHome.launch()
  userId = (await signIn(appStart, cloud.server)).userId
  // Tests compare whole lists of messages, so whatever the cloud already holds for the user has to
  // go.
  for (const message of cloud.server.cloud.messages.of(userId)) cloud.server.cloud.messages.remove(message)
  return async () => {
    await disposer.disposeAll()
    opened[Symbol.dispose]()
  }
})
// The token answer belongs to the shared phone control and would otherwise carry over into the
// next test.
afterEach(() => phoneControl.pushMessages.tokenAnswer.reset())

const newManager = () =>
  new MessagingManager({
    store,
    connectivity: appStart.port,
    connectivityAppStart: appStart,
    disposer,
    taskRunner: { enqueueTask: () => void tasks++ as never },
  })

/** As a worker asks the cloud: `send` needs its object. */
class WorkerConnectivity {
  readonly #services = appStart.cloudServices
  readonly cloudEndpoints = this.#services.cloudEndpoints

  send(...call: Parameters<CloudServices['send']>) {
    return this.#services.send(...call)
  }
}

/**
 * Does at once what the queued task would do later. The cast is needed because only the parts of
 * the context given here are filled in.
 */
const runTask = () =>
  handlePendingMessageActions.run({
    store,
    connectivity: new WorkerConnectivity(),
    logger: Logger.named('test'),
  } as unknown as TaskContext)

/**
 * Adds an unread inbox message unless `fields` say otherwise. Using an id again adds a second
 * entry instead of replacing the first.
 */
const written = (id: string, fields: object = {}) =>
  cloud.server.cloud.messages.add({
    id,
    type: 'inbox',
    userId,
    template: { title: id, body: '' },
    createdAt: '2031-05-04T10:00:00Z',
    ...fields,
  })
const statuses = () =>
  Object.fromEntries(cloud.server.cloud.messages.of(userId).map(({ id, status }) => [id, status]))
/**
 * A deletion has no status and shows its type, as in 'old deletion'; an engagement shows its
 * status, as in 'new seen'.
 */
const pending = () =>
  store
    .box(PendingMessageAction)
    .getAll()
    .map(({ messageId, type, status }) => `${messageId} ${status ?? type}`)

test('the inbox follows the service, which hears what becomes of each message', async () => {
  const manager = newManager()
  written('old')
  written('new', { createdAt: '2031-05-04T11:00:00Z' })
  await manager.fetchMessages()
  expect(manager.getInboxMessages().map(({ id }) => id)).toEqual(['new', 'old'])
  expect(manager.hasUnreadMessages).toBe(true)
  // Fetching has only stored 'delivered' as pending; the service learns of it here.
  await runTask()
  expect(statuses()).toEqual({ old: 'delivered', new: 'delivered' })

  manager.markMessagesAsSeen()
  manager.markMessageAsEngaged(manager.getInboxMessages()[0]!)
  manager.deleteMessage(manager.getInboxMessages()[1]!)
  expect(manager.hasUnreadMessages).toBe(false)
  // The service doesn't know of the deletion yet.
  await manager.fetchMessages()
  // The service still lists 'old', but its pending deletion keeps it out. 'new' keeps the phone's
  // 'engaged', though the service still says 'delivered'.
  expect(manager.getInboxMessages().map(({ id, status }) => [id, status])).toEqual([['new', 'engaged']])
  cloud.server.switch({ path: '/2/api/messages/*rest', fault: { kind: 'status', status: 503 } })
  await runTask()
  // While the service answers 503 nothing is lost, and the actions keep the order in which they
  // were made.
  expect(pending()).toEqual(['old seen', 'new seen', 'new engaged', 'old deletion'])
  cloud.server.clearSwitches()
  await runTask()
  expect([statuses(), pending()]).toEqual([{ new: 'engaged' }, []])

  for (const message of cloud.server.cloud.messages.of(userId)) cloud.server.cloud.messages.remove(message)
  await manager.fetchMessages()
  // Messages that the service itself has dropped leave the phone without a deletion being queued.
  expect([manager.hasInboxMessages, pending()]).toEqual([false, []])
})

test('a message that comes twice is there once, and stays when one of the list can not be read', async () => {
  const manager = newManager()
  written('news')
  written('news')
  await manager.fetchMessages()
  const [news] = cloud.server.cloud.messages.of(userId)
  // A status that can't be read in one entry spoils the whole list. The fetch then counts as
  // failed, and the inbox isn't mistaken for empty.
  Object.assign(news!, { status: 'archived' })
  await manager.fetchMessages()
  expect(manager.getInboxMessages().map(({ id }) => id)).toEqual(['news'])
})

test('an answer that others have overtaken brings nothing back', async () => {
  const manager = newManager()
  written('deleted')
  written('gone')
  await manager.fetchMessages()
  // An answer from the time when both messages were there, taken before the spy is set so that it
  // can be handed out later.
  const overtaken = await new ConnectivityMessagingService(appStart.cloudServices).fetchMessages(userId)
  const nextAnswer = vi.spyOn(ConnectivityMessagingService.prototype, 'fetchMessages')
  const late = Promise.withResolvers<typeof overtaken>()
  nextAnswer.mockReturnValueOnce(late.promise)

  const first = manager.fetchMessages()
  manager.deleteMessage(manager.getInboxMessages().find(({ id }) => id === 'deleted')!)
  // The deletion has been told and is no longer pending, so only the manager's own memory of
  // deleted ids can keep 'deleted' out of the late answer.
  await runTask()
  const [gone] = cloud.server.cloud.messages.of(userId)
  const listed = () => manager.getInboxMessages().map(({ id }) => id)
  late.resolve(overtaken)
  await first
  expect(listed()).toEqual(['gone'])

  const again = Promise.withResolvers<typeof overtaken>()
  nextAnswer.mockReturnValueOnce(again.promise)
  const second = manager.fetchMessages()
  cloud.server.cloud.messages.remove(gone!)
  // The spy's prepared answer is used up by `second`, so this later fetch asks the cloud and finds
  // 'gone' missing. When the older answer arrives after it, it has to be ignored.
  await manager.fetchMessages()
  again.resolve(overtaken)
  await second
  nextAnswer.mockRestore()
  expect(listed()).toEqual([])
})

test('the newest hero message that fits this phone is shown, and the others are done with', async () => {
  const manager = newManager()
  const hero = (id: string, hour: number, value = 'android') =>
    written(id, {
      type: 'hero',
      createdAt: `2031-05-04T${hour}:00:00Z`,
      rules: { op: '==', field: 'tarnPlatform', value },
    })
  hero('ten', 10)
  hero('twelve', 12)
  hero('eleven', 11)
  hero('other', 13, 'ios')
  await manager.fetchMessages()
  // Rules can't be checked before the manager knows the phone, so no hero message is taken over
  // yet.
  expect(manager.getHeroMessage()).toBeUndefined()
  await manager.registerDevice(new Locale('de'))
  await manager.fetchMessages()
  expect(manager.getHeroMessage()).toMatchObject({ id: 'twelve', status: 'seen' })
  // Newest first: 'twelve' is kept, then 'eleven' and 'ten' are deleted. 'other' is for another
  // platform and causes no action at all. 'seen' comes last, from the call of `getHeroMessage`
  // above.
  expect(pending()).toEqual(['twelve delivered', 'eleven deletion', 'ten deletion', 'twelve seen'])
  expect(store.box(Message).count()).toBe(1)
  const shown = manager.getHeroMessage()!
  // This fetch stores the hero message anew, so `shown` is an outdated object; deleting must still
  // find the message by its id.
  await manager.fetchMessages()
  manager.deleteMessage(shown)
  expect(manager.getHeroMessage()).toBeUndefined()
})

test('the service knows the phone as it is, and is told again until it has taken it', async () => {
  const { devices } = cloud.server.cloud.messages
  const path = '/2/api/devices/'
  phoneControl.pushMessages.tokenAnswer.give(undefined)
  cloud.server.switch({ path, fault: { kind: 'status', status: 503 } })
  // The service refuses this registration, so nothing may be stored as known to it. Otherwise the
  // next manager would see no need to register.
  await newManager().registerDevice(new Locale('de'))
  cloud.server.clearSwitches()
  const manager = newManager()
  await manager.registerDevice(new Locale('de'))
  const id = Object.keys(devices).at(-1)!
  expect(devices[id]).toMatchObject({ userId, token: '', language: 'german', tarnProduct: 'TarnLumo' })

  // A mark that another registration would overwrite: it survives while the phone is unchanged and
  // goes once the token differs.
  devices[id]!.language = 'untouched'
  await manager.registerDevice(new Locale('de'))
  expect(devices[id]?.language).toBe('untouched')
  phoneControl.pushMessages.tokenAnswer.give('push')
  await manager.registerDevice(new Locale('de'))
  expect(devices[id]).toMatchObject({ token: 'push', language: 'german' })
})

test('push messages bring the inbox up to date, and their taps open it', async () => {
  const heard: string[] = []
  disposer.busHandler('messaging.', ({ type }) => heard.push(type))
  const manager = newManager()
  await manager.init()
  // `init` doesn't wait for its first fetch, hence the polling.
  await expect.poll(() => heard).toEqual(['messaging.updated_messages'])
  const { foregroundMessages, openedMessages } = phoneControl.pushMessages
  written('pushed')
  // This kind of push is not about messages and must not cause a fetch; the one after it does.
  foregroundMessages.next({ data: { type: 'continue_listening_changed' } })
  foregroundMessages.next({ data: {} })
  await expect.poll(() => manager.hasInboxMessages).toBe(true)
  openedMessages.next({ data: {} })
  await settle()
  // A fetch caused by a push adds no second 'messaging.updated_messages'; only the one in `init`
  // emits it.
  expect(heard).toEqual(['messaging.updated_messages', 'messaging.push_notification_clicked'])
  // One task from `init`, and one from marking 'pushed' as delivered. The first fetch found
  // nothing to mark.
  expect(tasks).toBe(2)

  // With the session the task runner has ended, too: it would fail whoever is late.
  const [message] = manager.getInboxMessages()
  manager.dispose()
  manager.deleteMessage(message!)
  written('late')
  await manager.fetchMessages()
  // After `dispose` the deletion still empties the store, but no task is queued and the late
  // answer isn't taken over.
  expect([tasks, manager.getInboxMessages()]).toEqual([2, []])
})
