/*
 * Keeps the user's messages in the store in step with the messaging service, and registers the
 * phone there. An answer is merged into what is stored, and the phone's own status wins over the
 * service's. Each new status or deletion is stored together with a pending action, which a queued
 * task tells the service, so changes made offline survive. Hero messages are checked against the
 * device, which comes from the preferences or from a registration. After `dispose`, late answers
 * are dropped and no tasks are queued.
 */
import type { Subscription } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { di } from '#common/service_locator.ts'
import { sortedBy } from '#common/sorted_by.ts'
import type { Store } from '#platform/object_store/store.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { describeHttpFailure } from '#src/connectivity/http/failure_mapper.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import type { CloudSource } from '#src/connectivity/signed_calls.ts'
import { isContinueListeningPush } from '#src/continue_listening/continue_listening_push.ts'
import { Message } from '#src/database/message.ts'
import { PendingMessageAction } from '#src/database/pending_message_action.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { LocaleManager } from '#src/l10n/locale_manager.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger } from '#src/logging/logger.ts'
import type { MessageStatus, MessageType } from '#src/records/message_records.ts'
import { TaskOnErrorRetry } from '#src/tasks/task_on_error_policy.ts'
import type { TaskRunner } from '#src/tasks/task_runner.ts'
import { TaskSpec } from '#src/tasks/task_spec.ts'
import { ConnectivityMessagingService } from './connectivity_messaging_service.ts'
import { Device, getDeviceIdFromAppInstallId, RuleChecker } from './device.ts'
import { getLanguageFromLocale } from './device_language.ts'
import { handlePendingMessageActions } from './pending_message_actions.ts'

interface MessagingCore {
  readonly store: Store
  readonly connectivity: Pick<MainConnectivityPort, 'account' | 'networkType' | 'networkChanges'>
  readonly connectivityAppStart: { readonly cloudServices: CloudSource }
  readonly disposer: CoreDisposer
  readonly taskRunner: Pick<TaskRunner, 'enqueueTask'>
}

/**
 * Holds the device as last accepted by the service. A missing or unreadable value leads to a new
 * registration.
 */
const deviceKey = 'NOTIFICATION_DEVICE'

/**
 * What the maker has to say to the user: one hero message at a time, shown over the application, and the messages of the
 * inbox. What becomes of a message is stored, and told to the messaging service as soon as it can be reached.
 */
export class MessagingManager extends ChangeNotifier {
  /** Somebody has tapped a notification, and hasn't been led to the messages yet. */
  isAskedFor = false
  readonly #logger = Logger.named('Messaging')
  readonly #core: MessagingCore
  readonly #service: ConnectivityMessagingService
  /** This phone as it would be registered now. */
  #device: Device | undefined
  /**
   * Keeps two registrations from overlapping; a call during a running one returns at once.
   */
  #isRegistering = false
  /**
   * The last type heard of, needed to notice the step from offline to online.
   */
  #networkType: MessagingCore['connectivity']['networkType']
  /**
   * Ended by `destroy`; the subscriptions to push messages are left to the disposer.
   */
  #networkSubscription: Subscription | undefined
  /** Answers may still have them that were asked for before the service heard. */
  readonly #deletedIds = new Set<string>()
  /**
   * Numbers the fetches in the order in which they were asked for, not answered.
   */
  #fetches = 0
  /** The number of the fetch whose answer was last taken over. */
  #lastTaken = 0

  constructor(core: MessagingCore) {
    super()
    this.#core = core
    this.#service = new ConnectivityMessagingService(core.connectivityAppStart.cloudServices)
    this.#networkType = core.connectivity.networkType
  }

  async init(): Promise<void> {
    const { connectivity } = this.#core
    this.#networkSubscription = connectivity.networkChanges.subscribe(type => {
      // Only leaving 'none' counts: a change from one kind of connection to another queues
      // nothing.
      const wasOffline = this.#networkType === 'none'
      this.#networkType = type
      if (wasOffline && type !== 'none') this.processPendingMessageActions()
    })
    // With the device of an earlier run the first fetch can already check hero messages, without
    // waiting for the registration.
    this.#device = this.readDeviceFromStorage()
    this.#startRegistration()
    // The event comes after a failed fetch as well, since `fetchMessages` logs a failure and
    // returns normally.
    const fetched = this.fetchMessages().then(() => bus.emit(new Event('messaging.updated_messages')))
    unawaited(fetched, 'fetching messages')
    // Actions may be left in the store from an earlier run.
    this.processPendingMessageActions()
    await this.#followPushMessages()
  }

  destroy(): void {
    this.#networkSubscription?.unsubscribe()
  }

  override dispose(): void {
    this.destroy()
    super.dispose()
  }

  async #followPushMessages(): Promise<void> {
    const { pushMessages } = phone
    const { disposer } = this.#core
    disposer.subscription(pushMessages.tokenRefreshes.subscribe(() => this.#startRegistration()))
    disposer.subscription(
      pushMessages.foregroundMessages.subscribe(message => {
        // Such a push doesn't concern messages, so reloading them would be needless.
        if (isContinueListeningPush(message)) return
        this.#logger.fine('Received push-notification while app is open. Reloading messages')
        unawaited(this.fetchMessages(), 'fetching messages')
      }),
    )
    const open = (when: string) => {
      const event = 'messaging.push_notification_clicked'
      this.#logger.fine(`Clicked push-notification while app was ${when}. Emitting '${event}' event`)
      // Set before the event, so that its listeners already find it true.
      this.isAskedFor = true
      bus.emit(new Event(event))
    }
    disposer.subscription(pushMessages.openedMessages.subscribe(() => open('in the background')))
    // The subscriptions above exist before this waits, so a push or tap in the meantime isn't
    // missed.
    if (await pushMessages.launchingMessage()) open('closed')
  }

  /** Of the signed-in account. */
  get userId(): string {
    const userId = this.#core.connectivity.account?.userId
    if (userId === undefined) {
      // Nothing is thrown here, so the stack in the log is what tells which caller asked without
      // an account.
      const stack = new Error().stack
      this.#logger.severe(
        `UserId is not expected to be null in MessagingManager.userId - stack trace:\n${stack}`,
      )
    }
    return userId ?? ''
  }

  // — This phone —

  #startRegistration(): void {
    unawaited(this.registerDevice(LocaleManager.locale ?? new Locale('en')), 'registering for messages')
  }

  /** Lets the messaging service know this phone, unless it knows it as it is. */
  async registerDevice(locale: Locale): Promise<void> {
    if (this.#isRegistering) return
    this.#isRegistering = true
    try {
      await phone.pushMessages.requestPermission()
      const token = await phone.pushMessages.token()
      const installId = await ClientInfo.appInstallId()
      // The device's id is built from the install id, so without one there is nothing to register.
      // The `finally` still lets a later call try again.
      if (installId === undefined) return
      const device: Device = {
        id: getDeviceIdFromAppInstallId(installId),
        token: token ?? '',
        userId: this.userId,
        tarnPlatform: 'android',
        tarnVersion: ClientInfo.displayVersion,
        tarnProduct: 'TarnLumo',
        language: getLanguageFromLocale(locale),
      }
      // Set before the service is asked: hero messages can be checked even if the registration
      // fails.
      this.#device = device
      // Compared by content, so a new token, language, version or user leads to another
      // registration, and an unchanged phone to none.
      if (isEqual(device, this.readDeviceFromStorage())) return
      const isRegistered = await this.#service.registerDevice(device)
      // One that the service didn't take must be sent again.
      if (isRegistered) this.writeDeviceToStorage(device)
    } catch (error) {
      this.#logger.warning(`Unable to register device: ${describeHttpFailure(error)}`)
    } finally {
      this.#isRegistering = false
    }
  }

  /** As the service knows it. */
  readDeviceFromStorage(): Device | undefined {
    const text = di.get(Preferences).getText(deviceKey)
    try {
      return text === undefined ? undefined : fromJsonText(Device, text)
    } catch {
      // Treated like a device that was never registered: it is sent again and the text replaced.
      return undefined
    }
  }

  writeDeviceToStorage(device: Device): void {
    // Nobody waits for this. If it fails, the next comparison finds a difference and the device is
    // registered again.
    unawaited(di.get(Preferences).setText(deviceKey, toJsonText(Device, device)), 'storing the device')
  }

  // — Messages —

  async fetchMessages(): Promise<void> {
    const { userId } = this
    // Taken before the wait, so that the number tells the order of asking.
    const fetch = ++this.#fetches
    const answer = await this.#service.fetchMessages(userId)
    // The session may have ended during the wait, and a closed store can't be used.
    if (this.isDisposed || this.#core.store.isClosed) return
    if (isFailure(answer)) return this.#logger.warning(`Failed to fetch messages for user ${userId}`)
    // If fetch 4 is answered before fetch 3, 4 is taken over and 3 dropped; in the usual order
    // both are. A failed fetch doesn't raise the number, so an older answer still counts after it.
    if (fetch < this.#lastTaken) return
    this.#lastTaken = fetch
    const deletions = this.#actions.getAll().filter(({ type }) => type === 'deletion')
    // Both sources are needed: stored actions outlive a restart but go once the service has been
    // told, while the set also covers answers that were under way at that moment.
    const deletedIds = this.#deletedIds.union(new Set(deletions.map(({ messageId }) => messageId)))
    const messages = answer.data.filter(({ id }) => !deletedIds.has(id))
    this.#handleInboxMessages(messages.filter(({ type }) => type === 'inbox'))
    this.#handleHeroMessages(messages.filter(({ type }) => type === 'hero'))
    this.notifyListeners()
  }

  #handleInboxMessages(fetched: readonly Message[]): void {
    const stored = new Map(this.#stored('inbox').map(message => [message.id, message]))
    const fetchedIds = new Set(fetched.map(({ id }) => id))
    // The service has dropped these itself, so they are removed without a deletion action.
    const gone = [...stored.values()].filter(({ id }) => !fetchedIds.has(id))
    this.#messages.removeMany(gone.map(({ storeId }) => storeId))
    // What is stored stays as it is: the service may not know yet what has become of it.
    const present = fetched.map(message => stored.get(message.id) ?? message)
    // A `storeId` of 0 marks a message that isn't stored yet; the others are in the store already.
    this.#messages.putMany(present.filter(({ storeId }) => storeId === 0))
    // Only messages without a status are reported, so fetching the same list again queues nothing
    // for them.
    this.#setStatus(
      present.filter(({ status }) => status === undefined),
      'delivered',
    )
  }

  #handleHeroMessages(fetched: readonly Message[]): void {
    const device = this.#device
    // Without a device no rule can be checked; the stored hero message stays as it is.
    if (!device) return
    // Clears the old hero message even if none fits any more. One that is still current gets
    // stored anew, which is why `deleteMessage` searches by id.
    this.#messages.removeMany(this.#stored('hero').map(({ storeId }) => storeId))
    // A message without rules fits every phone. Those that don't fit are neither stored nor
    // deleted at the service.
    const fitting = fetched.filter(({ rules }) => !rules || RuleChecker.checkRule(rules, device))
    const [hero, ...superfluous] = newestFirst(fitting)
    if (!hero) return
    this.#messages.put(hero)
    if (hero.status === undefined) this.#setStatus([hero], 'delivered')
    // Of messages from 10, 11 and 12 o'clock the last is kept, and the others are deleted at the
    // service, too.
    for (const message of superfluous) this.deleteMessage(message)
  }

  /** The newest first. */
  getInboxMessages(): Message[] {
    return newestFirst(this.#stored('inbox'))
  }

  get hasInboxMessages(): boolean {
    return this.#stored('inbox').length > 0
  }

  get hasUnreadMessages(): boolean {
    return this.#stored('inbox').some(isNew)
  }

  /** To be shown at once: it counts as seen. */
  getHeroMessage(): Message | undefined {
    const [hero] = this.#stored('hero')
    // Reading has an effect: the status is stored and queued for the service.
    if (hero) this.#setStatus([hero], 'seen')
    return hero
  }

  /** All of the inbox. */
  markMessagesAsSeen(): void {
    // The filter keeps an 'engaged' message from falling back to 'seen'.
    this.#setStatus(this.#stored('inbox').filter(isNew), 'seen')
    this.notifyListeners()
  }

  /** The user has followed its call to action. */
  markMessageAsEngaged(message: Message): void {
    // Engaging twice is reported once, but listeners are told each time.
    if (message.status !== 'engaged') this.#setStatus([message], 'engaged')
    this.notifyListeners()
  }

  /** Also when it has been fetched and stored anew since the caller got it. */
  deleteMessage({ id, type }: Message): void {
    this.#deletedIds.add(id)
    const stored = this.#stored(type).filter(message => message.id === id)
    this.#messages.removeMany(stored.map(({ storeId }) => storeId))
    // Queued even if nothing was stored, as with superfluous hero messages, which are deleted
    // without ever having been put.
    PendingMessageAction.deletionAction(this.#actions, { userId: this.userId, messageId: id })
    this.processPendingMessageActions()
    this.notifyListeners()
  }

  #setStatus(messages: readonly Message[], status: MessageStatus): void {
    // Without this, a fetch that brings nothing new would still queue a task.
    if (messages.length === 0) return
    const { userId } = this
    for (const message of messages) {
      // Changes the caller's own object, so whoever holds the message sees the new status as well.
      message.status = status
      this.#messages.put(message)
      PendingMessageAction.engagementAction(this.#actions, { userId, messageId: message.id, status })
    }
    // One task after the loop is enough for all the actions stored in it.
    this.processPendingMessageActions()
  }

  /** Tells the service what is stored for it, as soon as it can be reached. */
  processPendingMessageActions(): void {
    // The task runner may have ended with the session. The actions stay stored, and the next
    // `init` queues a task for them.
    if (this.isDisposed) return
    this.#logger.fine('processing pending message actions...')
    this.#core.taskRunner.enqueueTask(
      new TaskSpec({
        taskFunction: handlePendingMessageActions,
        key: 'process_pending_message_actions',
        name: 'Process pending message actions',
        args: undefined,
        requiresCloud: true,
        onErrorPolicy: new TaskOnErrorRetry(5, 10_000),
      }),
    )
  }

  #stored(type: MessageType): Message[] {
    // A closed store counts as empty, so the getters can still be asked after the session's end.
    if (this.#core.store.isClosed) return []
    return this.#messages.getAll().filter(message => message.type === type)
  }

  get #messages() {
    return this.#core.store.box(Message)
  }

  get #actions() {
    return this.#core.store.box(PendingMessageAction)
  }
}

/** Nobody has seen it yet. */
export const isNew = ({ status }: Pick<Message, 'status'>) => status === undefined || status === 'delivered'

/**
 * The `false` asks for descending order: 11:00 comes before 10:00.
 */
const newestFirst = (messages: readonly Message[]) =>
  sortedBy(messages, ({ createdAt }) => createdAt.getTime(), false)
