/*
 * Keeps named values in one shared instance, built from three layers: the service's answer, a copy
 * of that answer in the preferences, and overrides that also live in the preferences. An update
 * fetches, gives the values to the bits that have no override, caches the answer, applies the
 * overrides and then emits "bits.updated". Cache and overrides use separate key prefixes, so that
 * removing an override can bring the cached server value back. Until init has supplied a service,
 * an update only logs an error, but reading from storage works without one.
 */
import { clock } from '#common/clock.ts'
import type { Double } from '#common/double.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { isDouble, isWholeNumber, parseTypedJson, typedJsonText } from '#common/typed_json.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { takeLogLevelsFrom } from '#src/logging/logging_category.ts'
import { Bit, type BitValue } from './bit.ts'
import type { BitsServiceProxy } from './bits_service.ts'

/**
 * Holds the full cache keys, prefix included; readBitsFromStorage cuts the prefix off again.
 */
const cachedNamesKey = 'BitsCache_bits'
const cachePrefix = 'BitsCache_'
const overridePrefix = 'BitsOverride_'
/**
 * 14,400,000 ms, compared only when the application is resumed; no timer runs on it.
 */
const refreshAfterMs = 4 * 60 * 60 * 1000

type BitKind = 'bool' | 'double' | 'int' | 'string' | 'list' | 'map'

const cacheKeyOf = (name: string) => cachePrefix + name
/**
 * A bit named "a.b" has its value under "BitsCache_a.b" and its kind under "BitsCache_a.b_type".
 */
const kindKeyOf = (name: string) => `${cacheKeyOf(name)}_type`

/**
 * Null and undefined have no kind, which #storeValue takes as the order to remove an entry. Arrays
 * must be tested before the last line, because typeof gives "object" for them too.
 */
function kindOf(value: unknown): BitKind | undefined {
  if (typeof value === 'boolean') return 'bool'
  if (isDouble(value)) return 'double'
  if (isWholeNumber(value)) return 'int'
  if (typeof value === 'string') return 'string'
  if (Array.isArray(value)) return 'list'
  return typeof value === 'object' && value !== null ? 'map' : undefined
}

/**
 * The keys double as the set of kinds that fits checks. List elements are encoded one by one, and
 * #readStoredValue decodes them the same way, so the two must change together.
 */
const writers: { [kind in BitKind]: (store: Preferences, key: string, value: never) => Promise<void> } = {
  bool: (store, key, value: boolean) => store.setBool(key, value),
  double: (store, key, value: Double | number) => store.setDouble(key, Number(value)),
  int: (store, key, value: number) => store.setInt(key, value),
  string: (store, key, value: string) => store.setText(key, value),
  list: (store, key, value: unknown[]) => store.setTexts(key, value.map(typedJsonText)),
  map: (store, key, value: object) => store.setText(key, typedJsonText(value)),
}

/** Whether a value may stand where the service sends one of this kind. */
const fits = (value: unknown, kind: string) => !Object.hasOwn(writers, kind) || kindOf(value) === kind

/**
 * The values that the maker sets from afar: fetched from the bits service, kept across starts, with a developer's
 * overrides on top. Each change is announced as "bits.updated".
 */
export class BitsImpl {
  readonly bits = new Map<string, Bit>()
  readonly prefixes = new Set<string>()
  readonly #logger = Logger.named('bits')
  #bitsService: BitsServiceProxy | undefined
  #authToken: string | undefined
  #clientPayload: Record<string, unknown> = {}
  #lastUpdate: number | undefined
  /**
   * Goes up with each call of update; an answer counts only while its number is still the latest.
   */
  #updateGeneration = 0
  /**
   * The tail of a chain that runs login and logout work strictly in order of arrival.
   */
  #accountWork: Promise<void> = Promise.resolve()

  get #preferences(): Preferences {
    return di.get(Preferences)
  }

  /** The first call counts. */
  async init({ bitsService }: { bitsService: BitsServiceProxy }): Promise<void> {
    // Without this a second call would register the event handlers again.
    if (this.#bitsService) return
    this.#bitsService = bitsService
    // Without an account the token stays undefined, so setAuthToken would see no change and fetch
    // nothing; the fetch is asked for directly.
    bus.addEventHandler('ConnectionEvent.noStoredAccount', () => this.update())
    bus.addEventHandler('ConnectionEvent.clearAccountData', () =>
      this.#queueAccountWork(async () => {
        // The overrides go first, so that the fetch set off by the token change finds none. The
        // queue matters because this takes time: a login arriving meanwhile must set its token
        // afterwards, or the undefined below would wipe it.
        await this.clearAllOverrides()
        this.setAuthToken(undefined)
      }),
    )
    bus.addEventHandler<{ token: string }>('ConnectionEvent.loggedIn', ({ payload }) =>
      this.#queueAccountWork(async () => this.setAuthToken(payload.token)),
    )
    try {
      // Comes after the handlers are registered, so that no event is missed during the wait. Until
      // it resolves, or if it fails, updates send an empty payload.
      this.#clientPayload = await ClientInfo.toMap()
    } catch (error) {
      this.#logger.warning('could not read client info for the bits payload', error, stackOf(error))
    }
  }

  /** Asks the service for the application's own names from now on. */
  addPrefix(): void {
    this.prefixes.add('tarnmobile.')
  }

  get(name: string): Bit {
    // A name gets its Bit at the first question, before any value is known, and keeps that same
    // object, so holders see later updates.
    let bit = this.bits.get(name)
    if (!bit) {
      bit = new Bit(name)
      this.bits.set(name, bit)
    }
    return bit
  }

  /** All that are known so far, by name. */
  get sortedBits(): Bit[] {
    return sortedBy([...this.bits.values()], ({ name }) => name)
  }

  async readBitsFromStorage(): Promise<void> {
    this.#logger.fine('reading bits from storage')
    for (const key of this.#preferences.getTexts(cachedNamesKey) ?? [])
      this.#reload(key.startsWith(cachePrefix) ? key.slice(cachePrefix.length) : key)
    // Must follow the reloads, which would otherwise put the cached server values over the
    // overrides.
    await this.#applyOverrides()
    bus.emit(new Event('bits.updated'))
  }

  /** Fetches the values anew. A failure is logged and leaves them as they are. */
  async update(): Promise<void> {
    // If a token change starts update 2 while update 1 still waits, the answer to 1 finds 1 !== 2
    // and is dropped, so values fetched with the old token can't replace the newer ones.
    const generation = ++this.#updateGeneration
    try {
      this.#logger.fine('updating bits')
      if (!this.#bitsService) throw new Error('there is no bits service yet')
      const answer = new Map(
        Object.entries(
          await this.#bitsService.fetchBits(this.prefixes, { ...this.#clientPayload }, this.#authToken),
        ),
      )
      if (generation !== this.#updateGeneration) return
      const overridden = this.#readOverrides()
      // Overridden bits are passed over, so they don't flip to the server's value in between.
      for (const [name, value] of answer) if (!overridden.has(name)) this.#give(name, value)
      // A name that the answer leaves out counts as withdrawn, just like one sent as null.
      for (const [name, bit] of this.bits) if (!answer.has(name) && !overridden.has(name)) bit.unset()
      // Set only after a successful fetch; as long as there has been none, each resume tries
      // again.
      this.#lastUpdate = clock.now()
      this.#storeBits(answer, overridden)
      await this.#applyOverrides()
      bus.emit(new Event('bits.updated'))
      this.#logBits()
    } catch (error) {
      this.#logger.severe('error updating bits', error, stackOf(error))
    }
  }

  setAuthToken(token: string | undefined): void {
    if (token === this.#authToken) return
    // Must be set before the call below, which reads the token while starting its fetch.
    this.#authToken = token
    unawaited(this.update(), 'updating bits')
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    if (state !== 'resumed') return
    // With the last success 3 hours ago nothing happens; with 5 hours a new fetch begins.
    if (this.#lastUpdate === undefined || clock.now() - this.#lastUpdate > refreshAfterMs)
      unawaited(this.update(), 'updating bits')
  }

  /** Puts a developer's value over the service's, for this start and all later ones. */
  async setOverride(name: string, value: unknown): Promise<void> {
    const kind = this.#cachedKind(name)
    // With a cached kind of "int", the text "on" is refused with a TypeError. A bit without a
    // cached kind takes any value.
    if (kind !== undefined && !fits(value, kind))
      throw new TypeError(`override for ${name} is a ${kindOf(value) ?? 'null'}, but the bit is a ${kind}`)
    // Written before the bit changes, so a failed write rejects and leaves the bit as it was.
    await this.#preferences.setText(overridePrefix + name, typedJsonText(value))
    this.#give(name, value)
    bus.emit(new Event('bits.updated'))
  }

  /** A developer's value, or none. */
  overrideOf(name: string): unknown {
    const text = this.#preferences.getText(overridePrefix + name)
    return text === undefined ? undefined : parseTypedJson(text)
  }

  /** What the service last sent, whatever a developer put over it. */
  serverValueOf(name: string): unknown {
    return this.#readStoredValue(name)
  }

  async clearOverride(name: string): Promise<void> {
    await this.#clearOverride(name)
    bus.emit(new Event('bits.updated'))
  }

  async clearAllOverrides(): Promise<void> {
    // The names are collected before the first removal, so deleting keys doesn't disturb the loop.
    // The private method is used so that one event follows the whole sweep instead of one for each
    // name.
    for (const name of this.#readOverrides().keys()) await this.#clearOverride(name)
    bus.emit(new Event('bits.updated'))
  }

  #give(name: string, value: unknown): void {
    if (value === undefined || value === null) this.get(name).unset()
    else this.get(name).set(value as BitValue)
  }

  /** Back to what the service last sent. */
  #reload(name: string): void {
    this.#give(name, this.#readStoredValue(name))
  }

  #cachedKind(name: string): string | undefined {
    const kind = this.#preferences.get(kindKeyOf(name))
    return typeof kind === 'string' ? kind : undefined
  }

  /** None also when a write was cut off between the value and its kind. */
  #readStoredValue(name: string): unknown {
    const kind = this.#cachedKind(name)
    const stored = this.#preferences.get(cacheKeyOf(name))
    try {
      if (kind === 'list') {
        const texts = Array.isArray(stored) ? stored : []
        return texts.map(text => parseTypedJson(text))
      }
      // Maps are stored as text and must be decoded before their kind can be compared; a stored
      // text under the kind "int" comes back as undefined.
      const value = kind === 'map' && typeof stored === 'string' ? parseTypedJson(stored) : stored
      return kind !== undefined && kindOf(value) === kind ? value : undefined
    } catch (error) {
      this.#logger.warning(`dropping undecodable cached bit ${name}`, error)
      return undefined
    }
  }

  /** Nothing waits for these writes, and what couldn't be kept is fetched again. */
  #storeBits(answer: ReadonlyMap<string, unknown>, overridden: ReadonlyMap<string, unknown>): void {
    this.#logger.fine('storing bits locally')
    // Promise.try turns a synchronous throw into a rejection as well, so one failing write stops
    // neither the others nor the update.
    const keep = (writing: () => Promise<unknown>) => Promise.try(writing).catch(() => {})
    keep(() => this.#preferences.setTexts(cachedNamesKey, [...this.bits.keys()].map(cacheKeyOf)))
    // An overridden bit holds the developer's value, so the server's is taken from the answer
    // instead; otherwise clearing the override would restore the override itself.
    for (const [name, bit] of this.bits)
      keep(() => this.#storeValue(name, overridden.has(name) ? answer.get(name) : bit.value))
  }

  /**
   * A value without a kind removes both entries, so that no old kind is left to judge later
   * overrides by.
   */
  #storeValue(name: string, value: unknown): Promise<unknown> {
    const kind = kindOf(value)
    const [key, kindKey] = [cacheKeyOf(name), kindKeyOf(name)]
    const preferences = this.#preferences
    return Promise.all(
      kind === undefined
        ? [preferences.remove(key), preferences.remove(kindKey)]
        : [writers[kind](preferences, key, value as never), preferences.setText(kindKey, kind)],
    )
  }

  /**
   * Entries that can't be read are left out of the result and removed from the preferences,
   * without waiting for the removal.
   */
  #readOverrides(): Map<string, unknown> {
    const overrides = new Map<string, unknown>()
    for (const key of this.#preferences.keys) {
      if (!key.startsWith(overridePrefix)) continue
      const stored = this.#preferences.get(key)
      if (typeof stored !== 'string') {
        this.#logger.warning(`dropping non-string bit override at ${key}`)
        unawaited(this.#preferences.remove(key), `removing ${key}`)
        continue
      }
      try {
        overrides.set(key.slice(overridePrefix.length), parseTypedJson(stored))
      } catch (error) {
        this.#logger.warning(`dropping undecodable bit override at ${key}`, error)
        unawaited(this.#preferences.remove(key), `removing ${key}`)
      }
    }
    return overrides
  }

  async #applyOverrides(): Promise<void> {
    for (const [name, value] of this.#readOverrides()) {
      const kind = this.#cachedKind(name)
      // A kind may change at the service after an override was stored: the number 3 over a bit now
      // cached as "bool" is dropped, and the bit returns to the server's value.
      if (value === null || (kind !== undefined && !fits(value, kind))) {
        this.#logger.warning(
          `dropping bit override for ${name}: a ${kindOf(value) ?? 'null'} does not fit a ${kind}`,
        )
        await this.#clearOverride(name)
      } else {
        this.#give(name, value)
      }
    }
  }

  async #clearOverride(name: string): Promise<void> {
    await this.#preferences.remove(overridePrefix + name)
    this.#reload(name)
  }

  #queueAccountWork(work: () => Promise<void>): void {
    // The catch is part of the stored chain, so a failed piece of work doesn't block the ones
    // after it.
    this.#accountWork = this.#accountWork.then(work).catch(error => {
      this.#logger.severe('account bits work failed', error, stackOf(error))
    })
  }

  #logBits(): void {
    this.#logger.info(() => {
      const lines = [...this.bits.values()].map(
        ({ name, value }) =>
          `"${name}" -> ${typeof value === 'string' ? value : typedJsonText(value ?? null)}\n`,
      )
      return `Bits values:\n${lines.join('')}`
    })
  }
}

export const Bits = new BitsImpl()

// Hands over a lookup and not values, so each question gets what the bit holds at that moment.
takeLogLevelsFrom(name => Bits.get(name).value)
