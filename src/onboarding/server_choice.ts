/*
 * Asks the cloud for the servers of the signed-in account, publishes the lists, and tries to
 * connect to the server chosen. `load` waits out a hold, joins a request under way or starts a new
 * one, and only the result of the newest load counts. That result is published first and then
 * decides how long the cloud is left alone and whether its return is watched for. Lists, counts
 * and holds belong to one user and are forgotten when another one loads. Subscribe to `lists`
 * before the first `load`, because earlier lists aren't repeated; after `close` nothing more is
 * published.
 */
import { map, type Observable, Subject, type Subscription } from 'rxjs'
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { jsonObject, toJsonText } from '#common/json_records.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { cloudRequestAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import { eraOf } from '#src/connectivity/network/binding/legacy_restore.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import { entryLocksServer } from '#src/connectivity/network/discovery/account_lock.ts'
import { DiscoveredTarnCore } from '#src/connectivity/network/discovery/discovered_tarn_core.ts'
import {
  type DiscoveryEntry,
  entryEndpoints,
  recordEntryOf,
} from '#src/connectivity/network/discovery/discovery_entry.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { SessionRefusedException } from '#src/connectivity/network/gate_exceptions.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { goodBody } from '#src/connectivity/services/cloud_calls.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { readJson } from '#src/logging/format_error.ts'
import { Logger } from '#src/logging/logger.ts'
import { allFacts, type ConnectResult, firstVerdictOf } from './first_verdict.ts'
import { type ServerList, serverRowOf } from './server_list.ts'

const askLimit = 5000

/**
 * The entries stay unknown here, so that one odd entry doesn't spoil the whole list.
 */
const Answer = z.object({ cores: z.array(z.unknown()) })

const logger = Logger.named('Connectivity.serverChoice')

class CoreSelectedAnalyticsEvent extends AnalyticsEvent {
  constructor({ coreId, machineId, name }: DiscoveredTarnCore) {
    super('tarnmobile.core_selected', {
      properties: { core_id: `zazido/${coreId}`, machine_id: machineId, name },
    })
  }
}

interface Fetched {
  readonly list: ServerList
  /** The cloud doesn't take the key of the session. */
  readonly isKeyRefused?: boolean
  /** No server of the account is signed in itself. */
  readonly isLocked?: boolean
}

interface Load {
  readonly userId: string | undefined
  readonly refresh: boolean
  readonly done: Promise<void>
}

/** Finds the servers of whoever is signed in, and binds the one that is chosen. For one step; the next makes its own. */
export class ServerChoice {
  /** Each list that differs from the one before. */
  readonly lists: Observable<ServerList>
  readonly #appStart: ConnectivityAppStart
  readonly #lists = new Subject<ServerList>()
  readonly #closing = new AbortController()
  #list: ServerList = { state: 'loading', rows: [] }
  /**
   * What the subscribers last got. It differs from `#list` after `#forget`, which changes the list
   * without telling them.
   */
  #published: ServerList | undefined
  /** Whose servers the list has. */
  #userId: string | undefined
  #running: Load | undefined
  /**
   * The number of the newest load. An older one finds that its own number differs and drops its
   * result.
   */
  #loads = 0
  /** Until then the cloud is left alone. */
  #hold: { readonly userId: string | undefined; readonly until: number } | undefined
  /**
   * Counted apart from `#refusedCount`, since locked servers and a refused key each have waits of
   * their own.
   */
  #lockedCount = 0
  #refusedCount = 0
  /** Somebody wanted the cloud to look anew during a hold. */
  #owesRefresh = false
  #cloudWatch: Subscription | undefined

  constructor(appStart: ConnectivityAppStart) {
    this.#appStart = appStart
    this.lists = this.#lists.asObservable()
  }

  /** With `refresh` the cloud asks the servers how they are. Resolves when the list is there, or not to be had now. */
  load({ refresh = true } = {}): Promise<void> {
    const userId = this.#signedInUser
    // A hold concerns only the user who caused it, so somebody else who signs in is served at
    // once. It is over as soon as `until` is reached.
    if (this.#hold && this.#hold.userId === userId && clock.elapsed() < this.#hold.until) {
      this.#owesRefresh ||= refresh
      return Promise.resolve()
    }
    // A refresh put off during a hold is made up for by the next load, even one that doesn't ask
    // for it, but only for the same user.
    return this.#join(userId, refresh || (this.#owesRefresh && userId === this.#userId))
  }

  async connect(server: DiscoveredTarnCore): Promise<ConnectResult> {
    if (this.#isClosed) return 'closed'
    const binding = this.#bindingOf(server)
    // Without an endpoint there is nothing to try, and the present binding is left as it is.
    if (binding.connectivityEndpoints.length === 0) return 'timedOut'
    const { port, starts } = this.#appStart
    port.selectServer(binding)
    const { result, isRefused, era } = await firstVerdictOf(starts, this.#closing.signal)
    if (result === 'connected' && !isRefused) Analytics.report(new CoreSelectedAnalyticsEvent(server))
    // Takes the binding back after a timeout, but only if the era of the verdict is still the one
    // the port reads, or if the verdict has none. Otherwise the port has moved on, and `unpair`
    // would hit a later state.
    if (result === 'timedOut' && (!era || isEqual(era, port.read(eraOf)))) port.unpair()
    return result
  }

  close(): void {
    // Comes first, because `#isClosed` reads this signal: whatever is still under way then finds
    // the choice closed. The same signal goes to the requests and to the wait for a verdict.
    this.#closing.abort()
    this.#cloudWatch?.unsubscribe()
    this.#lists.complete()
  }

  get #isClosed(): boolean {
    return this.#closing.signal.aborted
  }

  get #signedInUser(): string | undefined {
    return this.#appStart.port.account?.userId
  }

  /** Takes part in the load under way if that gives what is wanted. */
  #join(userId: string | undefined, refresh: boolean): Promise<void> {
    if (refresh) this.#owesRefresh = false
    const running = this.#running
    // A load with refresh also serves those who don't need one, but not the other way round:
    // during a plain load, a wish to refresh starts a second request that outdates the first.
    if (running && running.userId === userId && (running.refresh || !refresh)) return running.done
    const load: Load = {
      userId,
      refresh,
      done: this.#load(userId, refresh).finally(() => {
        // A newer load may have taken the place by now and must stay there for others to join.
        // `load` is already assigned here, since promise callbacks run later.
        if (this.#running === load) this.#running = undefined
      }),
    }
    this.#running = load
    return load.done
  }

  async #load(userId: string | undefined, refresh: boolean): Promise<void> {
    if (this.#isClosed) return
    // This load does what the watch was waiting to do; if it fails, a new watch begins.
    this.#cloudWatch?.unsubscribe()
    // Must happen before the request, as a failure keeps the rows of `#list` and would otherwise
    // show the servers of the previous user.
    if (userId !== this.#userId) this.#forget()
    this.#userId = userId
    const load = ++this.#loads
    // Shows 'loading' only as long as there has been no result for this user; later loads leave
    // the present list up until they have an answer.
    if (this.#list.state === 'loading') this.#publish(this.#list)
    const fetched = await this.#fetch(refresh)
    // Much can change during the request: the choice is closed, a newer load has begun, or another
    // user has signed in. The result is then dropped, along with any hold it would bring.
    if (this.#isClosed || load !== this.#loads || userId !== this.#signedInUser) return
    this.#publish(fetched.list)
    this.#holdAfter(fetched)
    if (fetched.list.state !== 'loaded') this.#loadWhenCloudOpens()
  }

  #forget(): void {
    this.#list = { state: 'loading', rows: [] }
    this.#hold = undefined
    this.#lockedCount = 0
    this.#refusedCount = 0
    this.#owesRefresh = false
  }

  #publish(list: ServerList): void {
    this.#list = list
    if (isEqual(list, this.#published)) return
    this.#published = list
    this.#lists.next(list)
  }

  async #fetch(refresh: boolean): Promise<Fetched> {
    try {
      const entries = await this.#ask(refresh)
      // `every` is true for an empty list, so the check of the length keeps an account without
      // servers from counting as locked.
      return {
        list: { state: 'loaded', rows: entries.map(serverRowOf) },
        isLocked: entries.length > 0 && entries.every(entryLocksServer),
      }
    } catch (error) {
      const { rows } = this.#list
      if (error instanceof SessionRefusedException)
        return { list: { state: 'sessionError', rows }, isKeyRefused: error.keyRefused }
      logger.warning(`the server list did not load: ${errorNameOf(error)}`)
      return { list: { state: 'failed', rows } }
    }
  }

  async #ask(refresh: boolean): Promise<DiscoveryEntry[]> {
    const { mobileService } = this.#appStart.cloudServices.cloudEndpoints
    const request = new RequestSpec({
      source: 'cloud',
      method: 'get',
      path: new URL('lumo/discover', mobileService).href,
      query: { refresh: String(refresh) },
      timeout: askLimit,
    })
    const answer = await this.#appStart.send(request, this.#closing.signal)
    // Drops entries that aren't JSON objects, such as a bare text. An object with fields missing
    // stays and gets a row.
    return readJson(Answer, goodBody(answer)).cores.filter(
      entry => jsonObject.safeParse(entry).success,
    ) as DiscoveryEntry[]
  }

  /** Grows from one refusal to the next. */
  #holdAfter({ list, isKeyRefused, isLocked }: Fetched): void {
    // The session was refused for another reason than its key, so this says nothing new about
    // waiting: an earlier hold and both counts stay.
    if (list.state === 'sessionError' && !isKeyRefused) return
    let wait: number | undefined
    // The count is passed before it grows, so the first wait is that of attempt 0.
    if (isLocked) wait = this.#appStart.lockedDiscoverWait(this.#lockedCount++)
    else if (isKeyRefused) wait = this.#appStart.refusedDiscoverWait(this.#refusedCount++)
    // Only a list that loaded ends a series of refusals. After a plain failure the hold goes but
    // the counts stay, so the next refusal waits longer than the last one did.
    if (list.state === 'loaded') {
      if (!isLocked) this.#lockedCount = 0
      this.#refusedCount = 0
    }
    this.#hold = wait === undefined ? undefined : { userId: this.#userId, until: clock.elapsed() + wait }
  }

  #loadWhenCloudOpens(): void {
    const isOpen = (facts: Facts) => cloudRequestAnswer(facts) === 'send'
    // Starting from the present state keeps a cloud that is already open from causing a load at
    // once, which could fail and repeat without end. It has to close and open again first.
    let wasOpen = this.#appStart.port.read(isOpen)
    this.#cloudWatch?.unsubscribe()
    this.#cloudWatch = allFacts(this.#appStart.starts)
      .pipe(map(isOpen))
      .subscribe(opens => {
        const hasOpened = opens && !wasOpen
        wasOpen = opens
        // Goes through `load`, so a hold still applies. In that case the watch goes on, and the
        // refresh is owed.
        if (hasOpened) unawaited(this.load(), 'loading the servers')
      })
  }

  #bindingOf(server: DiscoveredTarnCore): ServerBinding {
    const { coreId, name } = server
    const row = this.#list.rows.find(other => other.coreId === coreId)
    // Prefers the record that came with the row. Only when the list no longer has the server is a
    // record written from `server` itself, and the endpoints are then read from whichever record
    // was taken.
    const record = row?.record ?? toJsonText(DiscoveredTarnCore, server)
    return {
      coreId,
      name,
      connectivityEndpoints: entryEndpoints(recordEntryOf(record) ?? {}),
      profileId: undefined,
      record,
    }
  }
}
