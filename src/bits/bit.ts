import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Double } from '#common/double.ts'
import { isEqual } from '#common/equality.ts'
import { isWholeNumber } from '#common/typed_json.ts'
import { Logger } from '#src/logging/logger.ts'

export type BitValue = boolean | number | Double | string | readonly unknown[] | Record<string, unknown>

const logger = Logger.named('bits')

/**
 * One remotely set value. Its readers give their default while it is unset, and when it is of another kind: a slip in the
 * cloud keeps nobody out.
 */
export class Bit extends ChangeNotifier {
  readonly name: string
  /** What the application goes by while this is unset; none until it has read it. */
  usualValue: BitValue | undefined
  #value: BitValue | undefined
  /** Some are read at every turn. */
  #isReported = false

  constructor(name: string, value?: BitValue) {
    super()
    this.name = name
    this.#value = value
  }

  get value(): BitValue | undefined {
    return this.#value
  }

  get hasValue(): boolean {
    return this.#value !== undefined
  }

  getBool(fallback: boolean): boolean {
    return this.#read(fallback, 'a bool', value => typeof value === 'boolean')
  }

  getInt(fallback: number): number {
    return this.#read(fallback, 'an int', isWholeNumber)
  }

  getString(fallback: string): string {
    return this.#read(fallback, 'a String', value => typeof value === 'string')
  }

  getList(fallback: readonly unknown[]): readonly unknown[] {
    return this.#read(fallback, 'a List', value => Array.isArray(value))
  }

  set(value: BitValue): void {
    if (isEqual(this.#value, value)) return
    this.#value = value
    this.#isReported = false
    this.notifyListeners()
  }

  unset(): void {
    if (!this.hasValue) return
    this.#value = undefined
    this.notifyListeners()
  }

  #read<T extends BitValue>(fallback: T, kind: string, isOfKind: (value: unknown) => boolean): T {
    this.usualValue = fallback
    if (!this.hasValue) return fallback
    if (isOfKind(this.#value)) return this.#value as T
    if (!this.#isReported) logger.warning(`bit ${this.name} is not ${kind}`)
    this.#isReported = true
    return fallback
  }
}
