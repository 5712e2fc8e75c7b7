import { reportFailure } from './failures.ts'

export type Listener = () => void

/** Something whose changes can be followed. */
export interface Listenable {
  /** How many changes there have been, so that a follower knows whether it has missed one. */
  readonly version: number
  addListener(listener: Listener): void
  removeListener(listener: Listener): void
}

/** Tells its listeners, in the order in which they came, that something about it has changed. */
export class ChangeNotifier implements Listenable {
  readonly #listeners = new Set<Listener>()
  #disposed = false
  #version = 0

  get version(): number {
    return this.#version
  }

  get hasListeners(): boolean {
    return this.#listeners.size > 0
  }

  get isDisposed(): boolean {
    return this.#disposed
  }

  addListener(listener: Listener): void {
    if (!this.#disposed) this.#listeners.add(listener)
  }

  removeListener(listener: Listener): void {
    this.#listeners.delete(listener)
  }

  notifyListeners(): void {
    this.#version++
    for (const listener of [...this.#listeners]) {
      // One that an earlier listener removed must not hear of this change any more.
      if (!this.#listeners.has(listener)) continue
      try {
        listener()
      } catch (error) {
        reportFailure(error, `listener of ${this.constructor.name}`)
      }
    }
  }

  dispose(): void {
    this.#disposed = true
    this.#listeners.clear()
  }
}

export interface ValueListenable<T> extends Listenable {
  readonly value: T
}

/** A single value that tells of its changes; storing an equal value is no change. */
export class ValueNotifier<T> extends ChangeNotifier implements ValueListenable<T> {
  #value: T

  constructor(value: T) {
    super()
    this.#value = value
  }

  get value(): T {
    return this.#value
  }

  set value(value: T) {
    if (Object.is(this.#value, value)) return
    this.#value = value
    this.notifyListeners()
  }
}

/** Holds one value that may be none, and tells of every time that it is set. */
export class NullableObjValueWrapper<T> extends ChangeNotifier {
  #value: T | undefined

  get value(): T | undefined {
    return this.#value
  }

  set value(value: T | undefined) {
    this.#value = value
    this.notifyListeners()
  }
}
