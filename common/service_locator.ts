import { reportFailure } from '#common/failures.ts'

/** A service is looked up by its class, which may be abstract. */
export type ServiceType<T> = abstract new (...args: never[]) => T

interface Registration {
  readonly instance: unknown
  readonly dispose: (() => unknown) | undefined
}

class Scope {
  readonly name: string | undefined
  readonly registrations = new Map<ServiceType<unknown>, Registration>()

  constructor(name?: string) {
    this.name = name
  }

  /** In reverse order; a service stays reachable for those disposed before it. */
  async dispose(): Promise<void> {
    for (const [type, { dispose }] of [...this.registrations].reverse()) {
      try {
        await dispose?.()
      } catch (error) {
        reportFailure(error, `disposing of ${type.name}`)
      }
      this.registrations.delete(type)
    }
  }
}

/**
 * The services of one thread, one of each type. Scopes stand on each other: the newest that has a type gives it, and
 * popping a scope disposes what was registered in it.
 */
export class ServiceLocator {
  #scopes: Scope[] = [new Scope()]

  pushNewScope(name: string): void {
    this.#scopes.push(new Scope(name))
  }

  registerSingleton<T>(type: ServiceType<T>, instance: T, dispose?: (instance: T) => unknown): void {
    const { registrations } = this.#scopes.at(-1)!
    if (registrations.has(type)) throw new Error(`${type.name} is already registered`)
    registrations.set(type, { instance, dispose: dispose && (() => dispose(instance)) })
  }

  get<T>(type: ServiceType<T>): T {
    const registration = this.#find(type)
    if (!registration) throw new Error(`${type.name} is not registered`)
    return registration.instance as T
  }

  isRegistered(type: ServiceType<unknown>): boolean {
    return this.#find(type) !== undefined
  }

  /** Takes a service out of the newest scope that has it, and disposes it. */
  async unregister(type: ServiceType<unknown>): Promise<void> {
    const scope = this.#scopes.findLast(({ registrations }) => registrations.has(type))
    const registration = scope?.registrations.get(type)
    scope?.registrations.delete(type)
    await registration?.dispose?.()
  }

  /** Pops the scopes down to and including the newest of that name. False when there is none. */
  async popScopesTill(name: string): Promise<boolean> {
    const position = this.#scopes.findLastIndex(scope => scope.name === name)
    if (position < 0) return false
    for (const scope of this.#scopes.slice(position).reverse()) {
      await scope.dispose()
      this.#scopes = this.#scopes.filter(other => other !== scope)
    }
    return true
  }

  #find(type: ServiceType<unknown>): Registration | undefined {
    return this.#scopes.findLast(scope => scope.registrations.has(type))?.registrations.get(type)
  }
}

export const di = new ServiceLocator()
