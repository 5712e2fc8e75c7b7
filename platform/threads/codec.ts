import { Double } from '#common/double.ts'
import { loadModule } from './modules.ts'

// Messages are cloned by the runtime, which keeps dates, maps, sets, bytes, bigints and cycles but makes plain objects
// of class instances. So a parcel lists those instances beside the value; cloning keeps the list pointing into the
// value, and the receiving thread gives each object its class back in place.

/** What goes from thread to thread. */
export interface Parcel {
  value: unknown
  records?: [key: string, module: string, objects: object[]][]
  errors?: SentError[]
  /** Modules that register the functions in the value. */
  modules?: string[]
}

type SentError = [error: Error, key: string, module: string, fields: Record<string, unknown>]

// biome-ignore lint/suspicious/noExplicitAny: any class may be registered, whatever its constructor takes
type RecordClass = abstract new (...args: any[]) => object
// biome-ignore lint/suspicious/noExplicitAny: the arguments are checked where the function is wrapped
type AnyFunction = (...args: any[]) => unknown

interface Registration {
  readonly key: string
  readonly module: string
  readonly prototype: object
}

const registrations = new Map<string, Registration>()
const registrationOf = new Map<object, Registration>()
const functions = new Map<string, AnyFunction>()
const loadedModules = new Set<string>()

/** A value that can't go to another thread. */
export class NotSendableError extends Error {
  override name = 'NotSendableError'
}

/**
 * Lets instances of these classes travel between threads. Only their public fields do, so a class with `#private` members
 * can't be rebuilt. `module` is the registering module's `import.meta.url`; a thread that meets the class first in a
 * message loads it from there.
 */
export function registerRecords(module: string, ...classes: RecordClass[]): void {
  for (const { name, prototype } of classes) {
    const registration = { key: `${module}#${name}`, module, prototype }
    registrations.set(registration.key, registration)
    registrationOf.set(prototype, registration)
  }
  loadedModules.add(module)
}

/**
 * A function that other threads can run: it travels by its name, with the arguments given to it so far. Make one with
 * `threadFunction`.
 */
export class ThreadFunction<A extends unknown[], R> {
  readonly module: string
  readonly name: string
  readonly given: readonly unknown[]

  constructor(module: string, name: string, given: readonly unknown[]) {
    this.module = module
    this.name = name
    this.given = given
  }

  /** The same function with its first arguments already given. */
  with<B extends unknown[], C extends unknown[]>(
    this: ThreadFunction<[...B, ...C], R>,
    ...first: B
  ): ThreadFunction<C, R> {
    return new ThreadFunction<C, R>(this.module, this.name, [...this.given, ...first])
  }

  /** Runs it in this thread. */
  run(...rest: A): R {
    const body = functions.get(`${this.module}#${this.name}`)
    if (!body) throw new Error(`${this.module} registers no function "${this.name}"`)
    return body(...this.given, ...rest) as R
  }
}

/**
 * Registers a function under its module's `import.meta.url` and a name of its own there. Call it at the top level of a
 * `.ts` module that a worker can load: no views and no test file.
 */
export function threadFunction<A extends unknown[], R>(
  module: string,
  name: string,
  body: (...args: A) => R,
): ThreadFunction<A, R> {
  functions.set(`${module}#${name}`, body)
  loadedModules.add(module)
  return new ThreadFunction<A, R>(module, name, [])
}

registerRecords(import.meta.url, Double, ThreadFunction, Buffer as unknown as RecordClass)

const builtInErrors = [Error, TypeError, RangeError, SyntaxError, ReferenceError, EvalError, URIError]
const clonedByTheRuntime = new Set<object>(
  [Date, RegExp, ArrayBuffer, SharedArrayBuffer, DataView, Boolean, Number, String].map(
    type => type.prototype,
  ),
)

class Packer {
  readonly #seen = new Set<object>()
  readonly #records = new Map<Registration, object[]>()
  readonly #errors: SentError[] = []
  readonly #modules = new Set<string>()

  pack(value: unknown): Parcel {
    this.#visit(value)
    const parcel: Parcel = { value }
    if (this.#records.size > 0) {
      parcel.records = [...this.#records].map(([{ key, module }, objects]) => [key, module, objects])
    }
    if (this.#errors.length > 0) parcel.errors = this.#errors
    if (this.#modules.size > 0) parcel.modules = [...this.#modules]
    return parcel
  }

  #visit(value: unknown): void {
    if (typeof value === 'function') {
      throw new NotSendableError(`The function ${value.name} can't go to another thread: see threadFunction`)
    }
    if (typeof value !== 'object' || value === null || this.#seen.has(value)) return
    this.#seen.add(value)
    const prototype: object | null = Object.getPrototypeOf(value)
    if (prototype === Object.prototype || prototype === null) return this.#visitFields(value)
    if (Array.isArray(value)) {
      for (const item of value) this.#visit(item)
      return
    }
    const registration = registrationOf.get(prototype)
    if (value instanceof Error) return this.#visitError(value, registration)
    if (registration) return this.#visitRecord(value, registration)
    if (prototype === Map.prototype) {
      for (const [key, item] of value as Map<unknown, unknown>) {
        this.#visit(key)
        this.#visit(item)
      }
    } else if (prototype === Set.prototype) {
      for (const item of value as Set<unknown>) this.#visit(item)
    } else if (!clonedByTheRuntime.has(prototype) && !ArrayBuffer.isView(value)) {
      const name = value.constructor?.name
      throw new NotSendableError(`A ${name} can't go to another thread: see registerRecords`)
    }
  }

  #visitFields(value: object): void {
    for (const key in value) this.#visit((value as Record<string, unknown>)[key])
  }

  #visitRecord(value: object, registration: Registration): void {
    const objects = this.#records.get(registration)
    if (objects) objects.push(value)
    else this.#records.set(registration, [value])
    if (value instanceof ThreadFunction) this.#modules.add(value.module)
    if (!ArrayBuffer.isView(value)) for (const key of Object.keys(value)) this.#visit(value[key as never])
  }

  #visitError(error: Error, registration: Registration | undefined): void {
    const fields: Record<string, unknown> = {}
    for (const key of Object.getOwnPropertyNames(error)) {
      if (key === 'stack' || key === 'message') continue
      fields[key] = error[key as keyof Error]
      this.#visit(fields[key])
    }
    const builtIn = builtInErrors.find(type => type.prototype === Object.getPrototypeOf(error))
    if (!registration && !builtIn && fields['name'] === undefined) fields['name'] = error.name
    this.#errors.push([error, registration?.key ?? '', registration?.module ?? '', fields])
  }
}

/** Makes a value ready for another thread. Fails when it holds something that can't go there. */
export function pack(value: unknown): Parcel {
  return typeof value === 'object' || typeof value === 'function' ? new Packer().pack(value) : { value }
}

function missingModules(parcel: Parcel): string[] {
  const needed = [
    ...(parcel.records?.map(([, module]) => module) ?? []),
    ...(parcel.errors?.map(([, , module]) => module).filter(module => module !== '') ?? []),
    ...(parcel.modules ?? []),
  ]
  return needed.filter(module => !loadedModules.has(module))
}

function registered(key: string): object {
  const registration = registrations.get(key)
  if (!registration) throw new Error(`No records are registered as ${key}`)
  return registration.prototype
}

function rebuild({ value, records, errors }: Parcel): unknown {
  for (const [key, , objects] of records ?? []) {
    const prototype = registered(key)
    for (const object of objects) Object.setPrototypeOf(object, prototype)
  }
  for (const [error, key, , fields] of errors ?? []) {
    if (key !== '') Object.setPrototypeOf(error, registered(key))
    for (const [name, field] of Object.entries(fields)) {
      const enumerable = name !== 'cause' && name !== 'name'
      Object.defineProperty(error, name, { value: field, enumerable, writable: true, configurable: true })
    }
  }
  return value
}

/** The value of a parcel; a promise of it when modules must be loaded first. */
export function unpack(parcel: Parcel): { value: unknown } | Promise<{ value: unknown }> {
  if (!parcel.records && !parcel.errors && !parcel.modules) return parcel
  const missing = missingModules(parcel)
  if (missing.length === 0) return { value: rebuild(parcel) }
  return Promise.all(missing.map(loadModule)).then(() => ({ value: rebuild(parcel) }))
}

/** An error that can certainly be sent: like this one, without the fields that can't. */
export function sendableError(error: unknown): Error {
  if (!(error instanceof Error)) return new Error(String(error))
  try {
    structuredClone(pack(error))
    return error
  } catch {
    const copy = new Error(error.message)
    copy.name = error.name
    if (error.stack !== undefined) copy.stack = error.stack
    if (error.cause !== undefined) copy.cause = sendableError(error.cause)
    return copy
  }
}
